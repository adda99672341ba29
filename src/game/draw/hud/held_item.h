// The icon of a driver's weapon, or of the roulette.
#pragma once
#include "core/types.h"

struct Driver;

void Hud_DrawItemIcon(i32 x, i32 y, u32 colour, Driver* driver);
