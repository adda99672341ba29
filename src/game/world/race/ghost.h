// Ghosts: translucent karts that follow a recorded run, and after the run's end a lane of the computer karts.
#pragma once
#include "game/engine/thread.h"

void Ghosts_Setup();                        // for a time trial: creates both ghosts, with the recorded runs that they follow
void Ghost_StartAll();                      // once, when the level starts; the ghosts then wait for the start lights
void Ghost_PlaybackUpdate(Thread* thread);  // update of a ghost's thread
