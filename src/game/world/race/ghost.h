// Recorded runs that race against the player: translucent karts that follow their tape, and then the computer's lane.
#pragma once
#include "game/engine/thread.h"

void Ghosts_Setup();                        // of a time trial: the tape that records, and both ghosts
void Ghost_StartAll();                      // once, at the start of the race
void Ghost_PlaybackUpdate(Thread* thread);  // of a ghost's thread
