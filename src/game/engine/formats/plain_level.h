// An empty level with a piece of ground, for the main menu if its own level is damaged.
#pragma once
#include "game/engine/formats/level_format.h"

LevelHeader* PlainLevel_Make();  // in the level memory, which the next load frees
