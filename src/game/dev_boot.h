// Environment variables for developers: the first screen, the seed of random numbers, and a search for reads of uninitialised memory.
#pragma once
#include "core/types.h"

// first level if a developer's switch asks for a certain screen, otherwise -1; also sets the progress or the menu page that the screen needs
i32 Dev_BootLevelOverride();
// seed for the racers, start grids and start boosts that are drawn by lot: VEK_DEV_SEED if set, 0 in the fast mode, else a new one in each run
u32 Dev_BootSeed();
void Dev_PoisonStack();  // fills free stack with the value of VEK_DEV_STACK_POISON, if set, to expose code that reads uninitialised memory
