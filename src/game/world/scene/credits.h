// The credits: scrolling names, and racers who dance.
#pragma once
#include "game/engine/thread.h"
#include "psx/fixed_blocks.h"

struct CreditsState {
    Ptr<Thread> dancer;
    Ptr<Instance> echoes[5];
    i32 number;       // index of the present dancer, -1: before the first dancer
    i32 storyFrames;  // frames since the dancer appeared, at 30 a second
    i32 scroll;       // pixels by which the text has moved up
    i32 ended;
};
inline CreditsState& Credits_State() { return FixedBlock_As<CreditsState, fixed_blocks::Credits>(); }

void ApCredits_Start();
void Credits_End();                 // loads PrismHollow (hub 0), the scrapbook or the main menu
bool Credits_SetDancer(i32 model);  // false: the new dancer can't be created
