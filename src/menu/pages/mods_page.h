// The page "Mods" of the options: custom tracks and racers.
#pragma once
#include "core/types.h"

void ModsPage_Open();
bool ModsPage_Frame(u32 tapped);  // true when it was left
