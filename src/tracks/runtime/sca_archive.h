// The music file of a custom track. Samples and song are in the format of the game's sound archive.
#pragma once
#include "core/digest.h"

struct ScaView {  // parts of a valid music file; they point into the data that was passed to `Sca_Validate`
    Bytes bank;   // 2048 bytes with the count and numbers of the samples, then the samples
    Bytes sizes;  // a u16 for each sample, in units of 8 bytes
    Bytes song;
    u32 sampleCount = 0;
    u32 units = 0;  // size of all samples, in units of 8 bytes

    u32 sampleId(u32 index) const;  // index in the sound archive's table of samples; 0 if `index` is too high
    u32 sampleSize(u32 index) const;
};
// Fills `view` if the file is valid. tableSize: the numbers of all samples must be below this value.
bool Sca_Validate(Bytes file, u32 tableSize, ScaView* view = nullptr, std::string* error = nullptr);
