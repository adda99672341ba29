// Creates the objects of a level.
#pragma once
#include "game/engine/formats/level_format.h"

struct GameState;

// False: there weren't enough instances.
bool Level_BirthInstances(GameState& game, InstanceDef* definitions, u32 count);
