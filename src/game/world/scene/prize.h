// The prize of the podium: it hovers over the winner, then flies to its counter.
#pragma once
#include "game/engine/thread.h"

struct Prize {  // object of its thread; the scene sets started and taken
    SVec3 base, angles;
    i16 targetX, targetY, depth;  // on the screen
    i16 wobble[2][2];             // directions of its highlight, which swings between them
    i16 phase, bob, lift;         // lift: on its way down
    i16 framesLeft, frames, pulses;
    u8 started, taken;
    u8 spare[4];
};
static_assert(sizeof(Prize) == 44);

void Prize_UpdateHover(Thread* thread);
void Prize_UpdatePulse(Thread* thread);
void Prize_UpdateFinish(Thread* thread);
void Prize_FreeHub();                // nobody waits for a prize any more
i32 Prize_NextHint(u32 hintsHeard);  // RewardBit words: the fifth
