// An empty level, for the main menu if the menu's own level is damaged.
#pragma once
#include "game/engine/formats/level_format.h"

LevelHeader* PlainLevel_Make();  // in the level memory, which the next load frees
