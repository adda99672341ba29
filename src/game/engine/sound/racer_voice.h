// Recorded voices of custom racers, and which custom racer and which mask a driver has. The voices lie in the sound memory behind the game's own samples.
#pragma once
#include "core/types.h"

struct RacerVoiceSample {
    u32 address, bytes;  // address in the sound memory, 0 not loaded
    u16 pitch;
    u8 flags, volume;  // flags: see SoundEffect::flags
    u16 life;          // time until the voice ends, in 150ths of a second
};

// Answered in game/world/kart/custom_racers.cpp
// The racer's own sample for one of the character's two voice sounds; null if the racer has none. slot: the racer's number among the installed racers.
const RacerVoiceSample* RacerVoice_SampleFor(i32 slot, i32 soundId);
i32 Kart_RacerSlotForDriver(i32 driverId);  // number of the driver's custom racer among the installed racers, -1 none
bool Driver_HasHelperMask(i32 driverId);    // true: helper mask, false: villain mask

// Plays one of the two short cries that a custom racer's package may contain. which: 0 for the first, otherwise the second. baseId: number of the racer's
// character. mode: SoundMode. False: the racer has no such cry, or the sound doesn't start.
bool RacerVoice_Play(i32 slot, i32 which, i32 baseId, i32 mode, u32* handle);
