// Ghosts: translucent karts that follow a recorded run, and after its end the computer's lane.
#pragma once
#include "game/engine/thread.h"

void Ghosts_Setup();                        // for a time trial: creates the recording tape and both ghosts
void Ghost_StartAll();                      // once, when the race starts
void Ghost_PlaybackUpdate(Thread* thread);  // update of a ghost's thread
