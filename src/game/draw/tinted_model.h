// Copies of a model in one colour: light and dark stay, as in the racers' shadows of themselves.
#pragma once
#include "game/engine/formats/model_format.h"

inline constexpr int TintedModels = 4;

// The copy keeps its place until the slot gets another one. Null for a model that is too large for it: the caller shows the model as it is.
// translucent: its textures let the background through.
ModelRecord* Model_MakeTintedCopy(const ModelRecord& model, const u8 (&tint)[3], int slot, bool translucent);
