// Sound processor, pads and video memory in a save state.
#pragma once
#include "core/digest.h"

inline constexpr u32 NativeStateBytes = 2200544;

bool NativeState_Capture(std::span<u8> block);  // block: at least NativeStateBytes long
bool NativeState_Restore(Bytes block);          // false: refused; some parts may already be restored
