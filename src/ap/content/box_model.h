// The model of item boxes, built in the console's memory: a crate as large as the level's own.
#pragma once
#include "game/engine/formats/model_format.h"

struct GameState;

enum class BoxColour { Plain, Progression, Useful, Filler, Trap };

ModelRecord* ApBox_PrepareModel(const GameState& game, BoxColour colour);  // its size is that of this level
i32 ApBox_CrateBaseLift(const ModelRecord& model);                         // how far the origin of a model lies over its foot
