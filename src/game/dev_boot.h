// Developers' switches for the start of the game, and one that helps to find reads of uninitialised memory.
#pragma once
#include "core/types.h"

i32 Dev_BootLevelOverride();  // level to start with, -1: the usual one; also prepares the game for that level
u32 Dev_BootSeed();           // seed for random choices before a race: VEK_DEV_SEED if set, 0 in the fast mode, else a new one in each run
void Dev_PoisonStack();       // fills free stack with the value of VEK_DEV_STACK_POISON, if set, to expose code that reads uninitialised memory
