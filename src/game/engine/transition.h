// The curtain between two levels. GameGlobals::transitionLevel says how far it is open: 0 the screen is covered, 5000 it is open. While the
// curtain moves, the value is between -4999 and 4999.
#pragma once
#include "core/types.h"

inline bool Transition_IsMoving(i32 level) { return level >= -4999 && level <= 4999; }

bool Transition_IsIdle();         // true: the screen is covered
bool Transition_IsCovering();     // true: the screen is open
void Transition_Start(i32 kind);  // 1 closes the open screen, 2 opens the covered one
void Transition_Reset();          // covers the screen immediately
void Transition_Cover();          // opens the screen immediately; no transition runs
void Transition_CoverIfOpen();    // called when a load begins
void Transition_Step();           // once a frame
