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
struct SampleShape {
    int blocks;
    bool loops;
    double (*wave)(int);
};
const SampleShape& Sample_Shape(Sample sample);
const std::vector<Blob>& Samples_All();
