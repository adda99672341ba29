// The music of a custom track: one bank of samples, their sizes and one song, in the form of the game's own sound archive.
#pragma once
#include "core/digest.h"

struct ScaView {  // parts of the checked file
    Bytes bank;   // 2048 bytes of numbers, then the samples
    Bytes sizes;  // u16 each
    Bytes song;
    u32 sampleCount = 0;
    u32 units = 0;  // size of all samples, in units of 8 bytes

    u32 sampleId(u32 index) const;  // number in the game's table of samples
    u32 sampleSize(u32 index) const;
};
// The samples take places in the game's table, which has `tableSize` of them. view: null if only the result counts.
bool Sca_Validate(Bytes file, u32 tableSize, ScaView* view = nullptr, std::string* error = nullptr);
