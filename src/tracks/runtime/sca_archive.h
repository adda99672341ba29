// The music of a custom track: one bank of samples, their sizes and one song, in the form of the game's own sound archive.
#pragma once
#include "core/digest.h"

struct ScaView {  // into the file that was checked
    Bytes bank;   // 2048 bytes of numbers, then the samples
    Bytes sizes;  // u16 each
    Bytes song;
    u32 sampleCount = 0;
    u32 units = 0;  // of 8 bytes, that all samples take

    u32 sampleId(u32 index) const;  // in the game's table of samples
    u32 sampleSize(u32 index) const;
};
// The samples take places of the game's table, which has `tableSize` of them. Without a view only the answer counts.
bool Sca_Validate(Bytes file, u32 tableSize, ScaView* view = nullptr, std::string* error = nullptr);
