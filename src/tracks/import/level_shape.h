// Tells levels and textures among the pieces of a disc that nobody describes, and makes the compact pointer map of patched levels a plain one.
//
// A level file is the size of its payload (u32), the payload, a word that tells the kind and size of its pointer map, and the map.
#pragma once
#include "core/digest.h"
#include <vector>

inline constexpr u32 SmallestLevFile = 512, SmallestLevPayload = 400;

u32 Lev_WordAt(Bytes file, u64 at);                           // the file must hold it
bool Lev_HasPayload(Bytes file);                              // as its first word says, and the map's word behind it
bool Lev_HeaderLooksValid(Bytes file, u32 payloadBytes);      // the file may be the first sector alone
bool Lev_IsLevelFile(Bytes file);                             // with either kind of map
u64 Lev_PlainLength(Bytes file);                              // 0 when it is no level with a plain map; there may be more behind the level
u32 Vrm_MeasureLength(Bytes bytes);                           // of the texture file that begins there, 0 when none does
bool LevPointerMap_IsCompact(Bytes file);                     // or of a kind that nobody knows; the file must have its payload
void LevPointerMap_Decode(std::vector<u8>& file, u32 limit);  // of compact ones. Throws what is wrong, and leaves the file as it was
