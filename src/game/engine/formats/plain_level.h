// A level with nothing in it but a piece of ground, for a menu whose own level is damaged.
#pragma once
#include "game/engine/formats/level_format.h"

LevelHeader* PlainLevel_Make();  // in the level's memory
