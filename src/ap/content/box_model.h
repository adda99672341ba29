// The model of item boxes, built in the console's memory: a crate as large as the level's own.
#pragma once
#include "game/engine/formats/model_format.h"

struct GameState;

enum class BoxColour { Plain, Progression, Useful, Filler, Trap };

ModelRecord* ApBox_PrepareModel(const GameState& game, BoxColour colour);  // as large as the crates of this level
i32 ApBox_CrateBaseLift(const ModelRecord& model);                         // distance from the lowest point of a model up to its origin
