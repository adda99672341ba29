// Models of things: crates, weapons, fruit and animals.
#pragma once
#include "core/ids/model.h"
#include "mesh.h"
#include "scenery.h"
#include <optional>

// Adds a model for every row of the game's model table, except for the three karts. Only scenes get the figures, and masks that speak.
void Objects_Add(Payload& payload, std::vector<At<ModelRecord>>& models, bool scenes);
std::optional<Mesh> Object_Mesh(int modelId);  // none: the model is a plain coloured box, or it moves
std::vector<Mesh> Object_Frames(int modelId);  // all frames of a model, also if it stands still; empty: the plain box

// The colour that the instance of a shiny model has; 0 for the others.
u32 Object_ShinyColour(int modelId);
ModelShape Object_AddShape(Payload& payload, int modelId, const std::vector<Mesh>& frames);
