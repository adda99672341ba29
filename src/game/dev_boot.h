// What developers change about the game's boot.
#pragma once
#include "core/types.h"

i32 Dev_BootLevelOverride();  // the level to boot into, prepared for it; -1 for the usual one
void Dev_PoisonStack();       // once a frame: code that reads what it never wrote shows itself
