// Ghosts: translucent karts that follow a recorded run, and after the run's end a lane of the computer karts.
#pragma once
#include "game/engine/thread.h"

void Ghosts_Setup();    // in a time trial: creates two hidden karts, one for the ghost that the player has loaded, one for the ghost of the track
void Ghost_StartAll();  // once, when the level starts; the ghosts then wait for the start lights
void Ghost_PlaybackUpdate(Thread* thread);  // in each frame: moves the ghost along its recorded run
