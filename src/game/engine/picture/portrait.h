// The face of a character of the disc.
#pragma once
#include "core/types.h"

void Hud_DrawPortrait(i32 character, i32 x, i32 y);  // as the tables have it
