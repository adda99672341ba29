// Recognises levels and textures among unknown files of a disc, and turns the compact pointer map of patched levels into a plain map. A level file consists of
// the payload's size (u32), the payload, a word with the kind and size of the pointer map, and the map.
#pragma once
#include "core/digest.h"
#include <vector>

inline constexpr u32 SmallestLevFile = 512, SmallestLevPayload = 400;

u32 Lev_WordAt(Bytes file, u64 at);                           // the file must be long enough
bool Lev_HasPayload(Bytes file);                              // true: the file is long enough for its payload and the map's word
bool Lev_HeaderLooksValid(Bytes file, u32 payloadBytes);      // for this check the file's first sector is enough
bool Lev_IsLevelFile(Bytes file);                             // true: the file begins with a level, whose pointer map is plain or compact
u64 Lev_PlainLength(Bytes file);                              // length of the level, behind which more may follow; 0 if this is no level with a plain map
u32 Vrm_MeasureLength(Bytes bytes);                           // length of the texture file at the start of `bytes`, 0 if there is none
bool LevPointerMap_IsCompact(Bytes file);                     // true for unknown kinds, too; `Lev_HasPayload` must be true
void LevPointerMap_Decode(std::vector<u8>& file, u32 limit);  // makes a compact map plain. Throws if the map is wrong, and leaves the file unchanged
