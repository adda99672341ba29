// The curtain between two levels: a chequered flag that falls into the picture and out of it.
#pragma once
#include "core/types.h"

inline bool Transition_IsMoving(i32 level) { return level >= -4999 && level <= 4999; }

bool Transition_IsIdle();         // true: the curtain covers the whole screen
bool Transition_IsCovering();     // despite the name, true while the whole picture is shown
void Transition_Start(i32 kind);  // kind: 1 closes the curtain, 2 opens the curtain
void Transition_Reset();          // covers the screen immediately
void Transition_Cover();          // despite the name, shows the whole picture immediately
void Transition_CoverIfOpen();    // starts to close the curtain, unless it is closed or moves
void Transition_Step();           // call once a frame
