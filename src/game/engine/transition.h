// The curtain between two levels. GameGlobals::transitionLevel is 5000 while the screen is open. A closing curtain takes the value down to 0: the screen is
// covered. An opening curtain takes it on to -4999, and then the value is 5000 again.
#pragma once
#include "core/types.h"

inline bool Transition_IsMoving(i32 level) { return level >= -4999 && level <= 4999; }

bool Transition_IsIdle();         // true: the screen is covered
bool Transition_IsCovering();     // true: the screen is open
void Transition_Start(i32 kind);  // 1 closes the open screen, 2 opens the covered one
void Transition_Reset();          // covers the screen immediately
void Transition_Cover();          // opens the screen immediately; no transition runs
void Transition_CoverIfOpen();    // starts to close the curtain, unless it is closed or moves
void Transition_Step();           // once a frame; moves the curtain
