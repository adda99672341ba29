// Ghosts: translucent karts that follow a recorded run, and after the run's end a lane of the computer karts.
#pragma once
#include "game/engine/thread.h"

void Ghosts_Setup();                        // for a time trial: creates two ghosts, and loads the recorded runs that exist
void Ghost_StartAll();                      // once, when the level starts; the ghosts then wait for the start lights
void Ghost_PlaybackUpdate(Thread* thread);  // in each frame: moves the ghost along its recorded run
