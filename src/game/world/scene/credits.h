// The credits: names that scroll, and the racers, who dance one after the other while their later lives are told.
#pragma once
#include "game/engine/thread.h"
#include "psx/fixed_blocks.h"

struct CreditsState {
    Ptr<Thread> dancer;
    Ptr<Instance> echoes[5];
    i32 number;       // of the dancer, -1 before the first
    i32 storyFrames;  // since his story came up
    i32 scroll;       // pixels
    i32 ended;
};
inline CreditsState& Credits_State() { return FixedBlock_As<CreditsState, fixed_blocks::Credits>(); }

void ApCredits_Start();
void Credits_End();                 // back to the adventure
bool Credits_SetDancer(i32 model);  // in place of the last one; false without such a model
