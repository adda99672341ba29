// The music of a custom track: a bank of samples, their sizes and the songs, in the format of the game's own sound archive.
#pragma once
#include "core/digest.h"

struct ScaView {  // parts of a valid music file; they point into the data that was passed to Sca_Validate
    Bytes bank;   // 2048 bytes with the count and the numbers of the samples, then the samples
    Bytes sizes;  // a u16 for each sample, in units of 8 bytes
    Bytes song;
    u32 sampleCount = 0;
    u32 units = 0;  // size of all samples, in units of 8 bytes

    u32 sampleId(u32 index) const;  // the sample's index in the table of samples of the game's own sound archive; 0 if `index` is too high
    u32 sampleSize(u32 index) const;
};
// Checks a music file, and fills `view` if the file is valid. tableSize: number of samples in the game's own sound archive; the file may only use numbers below
// it.
bool Sca_Validate(Bytes file, u32 tableSize, ScaView* view = nullptr, std::string* error = nullptr);
