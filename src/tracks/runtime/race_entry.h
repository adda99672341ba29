// The race that a room of the multiworld lets the player enter.
#pragma once
#include "core/types.h"

void RaceEntry_OnLevelRequest(i32 level);
