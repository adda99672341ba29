// Developers' changes to the start of the game.
#pragma once
#include "core/types.h"

i32 Dev_BootLevelOverride();  // level to start with, ready to run; -1 the usual one
u32 Dev_BootSeed();           // seed for random choices before a race: VEK_DEV_SEED if set, 0 in the fast mode, else a new one in each run
void Dev_PoisonStack();       // once a frame; fills free stack with VEK_DEV_STACK_POISON, to expose code that reads uninitialised memory
