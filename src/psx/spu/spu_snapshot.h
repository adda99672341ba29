// The sound processor in a save state: chunk "AUDO".
#pragma once
#include "psx/spu/spu_state.h"

struct SpuSnapshot {
    // `RamBytes`: the first half of the sound memory, where the game's own samples lie
    static constexpr u32 Magic = 0x414B4556, Version = 2, RamBytes = 0x100000;
    u32 magic, version, size;
    i32 initialised, muted;
    u32 reservedAddress;
    i32 reverbOn, cdMix, cdReverb, reservedWord, transferAddress;
    i16 mainVolume[2];
    u32 reverbVoices;
    SpuReverbSettings reverb;
    ReverbUnit reverbUnit;
    SpuMasterSettings master;
    SpuVoice voices[SpuVoiceCount];
    u32 zero;
    XaStream stream;
    u8 ram[RamBytes];
};
static_assert(sizeof(SpuSnapshot) == 1151672 && offsetof(SpuSnapshot, reverb) == 52 && offsetof(SpuSnapshot, reverbUnit) == 72);
static_assert(offsetof(SpuSnapshot, voices) == 98820 && offsetof(SpuSnapshot, stream) == 103048 && offsetof(SpuSnapshot, ram) == 103096);
