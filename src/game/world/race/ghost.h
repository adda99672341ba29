// Ghosts: translucent karts that follow a recorded run.
#pragma once
#include "game/engine/thread.h"

void Ghosts_Setup();    // in a time trial: creates two hidden karts, one for a saved ghost, one for the ghost of the track
void Ghost_StartAll();  // call when a time trial starts, also after a restart
void Ghost_PlaybackUpdate(Thread* thread);
