// The waves that effects, engines and instruments are made of.
#pragma once
#include "adpcm.h"

enum Sample : u16 {
    ToneSoft,
    ToneReed,
    ToneBass,
    ToneOrgan,  // ToneSoft to ToneOrgan: loops for the songs
    Kick,
    Snare,
    Hat,
    Tom,
    EngineHum,
    Roar,
    Skid,
    Roll,  // EngineHum to Roll: loops
    Blip,
    Beep,
    Buzz,
    Thud,
    Boom,
    Crack,
    Shatter,
    Whoosh,
    Boing,
    Chime,
    Wobble,
    Speech,
    SampleCount
};
inline constexpr u16 SpareSamples = Blip + 1;  // free numbers behind the samples, which no bank of the disc loads: custom tracks use them for their songs
struct SampleShape {
    int blocks;
    bool loops;
    double (*wave)(int);
};
const SampleShape& Sample_Shape(Sample sample);
const std::vector<Blob>& Samples_All();
