// The curtain between two levels. GameGlobals::transitionLevel tells how far it is open: 0 the screen is covered, 5000 it is open; while
// it moves the value lies between -4999 and 4999.
#pragma once
#include "core/types.h"

inline bool Transition_IsMoving(i32 level) { return level >= -4999 && level <= 4999; }

bool Transition_IsIdle();         // the screen is covered
bool Transition_IsCovering();     // the screen is open
void Transition_Start(i32 kind);  // 1 closes the open screen, 2 opens the covered one
void Transition_Reset();          // covered at once
void Transition_Cover();          // open at once, nothing runs
void Transition_CoverIfOpen();    // what a load asks for
void Transition_Step();           // once a frame
