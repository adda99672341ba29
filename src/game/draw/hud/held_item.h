// The weapon that a driver has, or the roulette.
#pragma once
#include "core/types.h"

struct Driver;

void Hud_DrawItemIcon(i32 x, i32 y, u32 colour, Driver* driver);
