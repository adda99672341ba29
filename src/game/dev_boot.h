// Developers' changes to the start of the game.
#pragma once
#include "core/types.h"

i32 Dev_BootLevelOverride();  // level to start with, ready to run; -1 the usual one
u32 Dev_BootSeed();           // seed for random choices before a race; 0: always the same choices, so that runs can be compared
void Dev_PoisonStack();       // once a frame; makes code visible that reads uninitialised memory
