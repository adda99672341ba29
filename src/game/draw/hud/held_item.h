// The weapon that a racer holds, or the roulette before it.
#pragma once
#include "core/types.h"

struct Driver;

void Hud_DrawItemIcon(i32 x, i32 y, u32 colour, Driver* driver);
