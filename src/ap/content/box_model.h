// The model of the multiworld's item boxes.
#pragma once
#include "game/engine/formats/model_format.h"

struct GameState;

enum class BoxColour { Plain, Progression, Useful, Filler, Trap };

ModelRecord* ApBox_PrepareModel(const GameState& game, BoxColour colour);
i32 ApBox_CrateBaseLift(const ModelRecord& model);  // how far the model reaches below its origin, in world units
