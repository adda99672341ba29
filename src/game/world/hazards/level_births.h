// The objects of a level come to life.
#pragma once
#include "game/engine/formats/level_format.h"

struct GameState;

// Every object of the level as an instance, its thread born and hidden when the mode has no use for it. False when the instances ran out.
bool Level_BirthInstances(GameState& game, InstanceDef* definitions, u32 count);
