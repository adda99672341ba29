// The prize on the podium.
#pragma once
#include "game/engine/thread.h"

struct Prize {  // object of the prize's thread; the scene sets `started` and `taken`
    SVec3 base, angles;
    i16 targetX, targetY, depth;  // place on the screen to which the prize flies
    i16 wobble[2][2];             // the highlight swings between these two directions
    // phase: of the highlight; bob: radius of the circle on which the prize moves; lift: height above `base`
    i16 phase, bob, lift;
    i16 framesLeft, frames, pulses;
    u8 started, taken;
    u8 spare[4];
};
static_assert(sizeof(Prize) == 44);

void Prize_UpdateHover(Thread* thread);
void Prize_UpdatePulse(Thread* thread);
void Prize_UpdateFinish(Thread* thread);
void Prize_FreeHub();                // ends the podium in the hub: doors, pads and the pause menu work again, and the counters include the prize
i32 Prize_NextHint(u32 hintsHeard);  // -1: no hint is left; hintsHeard: word 4 of the reward bits
