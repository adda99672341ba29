// The model of item boxes, built in the console's memory: a crate as large as the level's own crates, if there are any.
#pragma once
#include "game/engine/formats/model_format.h"

struct GameState;

enum class BoxColour { Plain, Progression, Useful, Filler, Trap };

ModelRecord* ApBox_PrepareModel(const GameState& game, BoxColour colour);
i32 ApBox_CrateBaseLift(const ModelRecord& model);  // world units from the model's lowest point up to its origin
