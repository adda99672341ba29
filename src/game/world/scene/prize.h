// The prize on the podium: it hovers over the winner, then flies to its counter, if it has one.
#pragma once
#include "game/engine/thread.h"

struct Prize {  // object of the prize's thread; the scene sets `started` and `taken`
    SVec3 base, angles;
    i16 targetX, targetY, depth;  // place on the screen to which the prize flies
    i16 wobble[2][2];             // two directions of the highlight, which swings between them
    // phase: of the highlight's swing; bob: radius of the circle on which the prize moves; lift: its height above `base`. `bob` and `lift` shrink to 0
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
i32 Prize_NextHint(u32 hintsHeard);  // the next hint after a prize, -1: all were heard; hintsHeard: word 4 of the reward bits, which holds these hints
