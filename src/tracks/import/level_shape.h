// Recognises level and texture files. A level file has the payload's size (u32), the payload, a word with the kind and size of the pointer map, and the map.
#pragma once
#include "core/digest.h"
#include <vector>

inline constexpr u32 SmallestLevFile = 512, SmallestLevPayload = 400;

u32 Lev_WordAt(Bytes file, u64 at);  // doesn't check that the file is long enough
bool Lev_HasPayload(Bytes file);     // true: the payload's size is plausible, and the file has the whole payload and the word behind it
// the file's first sector is enough for this check
bool Lev_HeaderLooksValid(Bytes file, u32 payloadBytes);
bool Lev_IsLevelFile(Bytes file);          // true: the file seems to begin with a level, whose pointer map is plain, compact or of an unknown kind
u64 Lev_PlainLength(Bytes file);           // length of the level with its pointer map; 0: no level, or the map isn't plain
u32 Vrm_MeasureLength(Bytes bytes);        // length of the texture file at the start of `bytes`, 0 if there is none
bool LevPointerMap_IsCompact(Bytes file);  // true: compact or of an unknown kind; call only if `Lev_HasPayload` is true
// Makes a compact map plain. Throws without changing the file if the map is wrong. limit: most bytes of the file, before and after.
void LevPointerMap_Decode(std::vector<u8>& file, u32 limit);
