// Fixed working memory of the drawing code.
#pragma once
#include "psx/fixed_blocks.h"

inline constexpr u32 ClipCapacity = fixed_blocks::Placed.block[fixed_blocks::ClipRecords].size;
inline constexpr u32 ClipEntries = ClipCapacity / 4;  // 32-bit words for the clip records of all views, which share them equally
inline constexpr u32 PrimBufferSize = fixed_blocks::Placed.block[fixed_blocks::Primitives].size / 2;
inline constexpr u32 PrimBufferOtSize = 0x40000;
static_assert(ClipCapacity == 0x177000 && PrimBufferSize == 0x200000);

void Scratchpad_Reset();
// entries: words for each player; if they don't fit, the program ends
u32* NativeScratch_ClipBuffer(u32 player, u32 players, u32 entries);
