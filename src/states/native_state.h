// The parts of the console that a save state contains besides the game's memory: sound processor, pads and video memory.
#pragma once
#include "core/digest.h"

inline constexpr u32 NativeStateBytes = 2200544;

bool NativeState_Capture(std::span<u8> block);  // block: at least NativeStateBytes long
bool NativeState_Restore(Bytes block);          // false: refused; unless the layout was wrong, some parts may already be restored
