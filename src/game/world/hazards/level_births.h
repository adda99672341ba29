// Creates the objects of a level.
#pragma once
#include "game/engine/formats/level_format.h"

struct GameState;

// Creates an instance and a thread for every object, and hides those that the mode doesn't use. False if there weren't enough instances.
bool Level_BirthInstances(GameState& game, InstanceDef* definitions, u32 count);
