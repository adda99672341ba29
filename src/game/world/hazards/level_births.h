// Creates the objects of a level.
#pragma once
#include "game/engine/formats/level_format.h"

struct GameState;

// Creates an instance for every object, and a thread for objects that act by themselves. Hides objects that the mode doesn't use.
// False if there weren't enough instances.
bool Level_BirthInstances(GameState& game, InstanceDef* definitions, u32 count);
