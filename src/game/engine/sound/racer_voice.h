// Recorded voices of custom racers, and facts about a driver's racer.
#pragma once
#include "core/types.h"

struct RacerVoiceSample {
    u32 address, bytes;  // address in the sound memory; 0: not loaded
    u16 pitch;
    u8 flags, volume;  // flags: like SoundEffect::flags
    u16 life;          // in 150ths of a second
};

// Answered in game/world/kart/custom_racers.cpp
// The racer's own sample for one of the character's two voice sounds; null if the racer has none. slot: the racer's number among the installed racers.
const RacerVoiceSample* RacerVoice_SampleFor(i32 slot, i32 soundId);
i32 Kart_RacerSlotForDriver(i32 driverId);  // number among the installed racers; -1: no custom racer
bool Driver_HasHelperMask(i32 driverId);    // true: helper mask, false: villain mask

// Plays a cry of a custom racer. which: 0: the first, else the second; baseId: number of the racer's character. False: no sound starts.
bool RacerVoice_Play(i32 slot, i32 which, i32 baseId, i32 mode, u32* handle);
