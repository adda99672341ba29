// The waves that effects, engines and instruments are made of.
#pragma once
#include "adpcm.h"

enum Sample : u16 {
    ToneSoft,
    ToneReed,
    ToneBass,
    ToneOrgan,  // loops for the songs
    Kick,
    Snare,
    Hat,
    Tom,
    EngineHum,
    Roar,
    Skid,
    Roll,  // loops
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
inline constexpr u16 SpareSamples = Blip + 1;  // numbers behind them that no bank of the disc loads: custom tracks put the samples of their songs there
struct SampleShape {
    int blocks;
    bool loops;
    double (*wave)(int);
};
const SampleShape& Sample_Shape(Sample sample);
const std::vector<Blob>& Samples_All();
