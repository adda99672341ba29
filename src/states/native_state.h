// What a save state holds of the machine beside the game's memory: sound processor, pads and video memory.
#pragma once
#include "core/digest.h"

inline constexpr u32 NativeStateBytes = 2200544;

bool NativeState_Capture(std::span<u8> block);  // of NativeStateBytes
bool NativeState_Restore(Bytes block);          // refused as a whole when anything about its layout is wrong
