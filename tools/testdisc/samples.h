// Makes the samples of effects, engines and instruments from calculated waves.
#pragma once
#include "adpcm.h"

enum Sample : u16 {
    ToneSoft,
    ToneReed,
    ToneBass,
    ToneOrgan,  // `ToneSoft` to `ToneOrgan`: loops for the songs' instruments and some effects
    Kick,
    Snare,
    Hat,
    Tom,
    EngineHum,
    Roar,
    Skid,
    Roll,  // `EngineHum` to `Roll`: loops, which sound until the game stops them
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
inline constexpr u16 SpareSamples = Blip + 1;  // how many sample numbers after the disc's own are free, for the songs of custom tracks
struct SampleShape {
    int blocks;
    bool loops;
    double (*wave)(int);
};
const SampleShape& Sample_Shape(Sample sample);
const std::vector<Blob>& Samples_All();
