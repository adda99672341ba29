// What developers change about the game's boot.
#pragma once
#include "core/types.h"

i32 Dev_BootLevelOverride();  // the level to boot into, prepared for it; -1 for the usual one
u32 Dev_BootSeed();           // of what is drawn by lot before a race; 0: the same as ever, so that runs can be compared
void Dev_PoisonStack();       // once a frame: code that reads what it never wrote shows itself
