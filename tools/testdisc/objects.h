// Models of things: crates, weapons, fruit, and what lives on the tracks.
#pragma once
#include "core/ids/model.h"
#include "mesh.h"
#include "scenery.h"
#include <optional>

// One for every row of the game's model table, but for the three that are karts. Only scenes get the figures, and masks that speak.
void Objects_Add(Payload& payload, std::vector<At<ModelRecord>>& models, bool scenes);
std::optional<Mesh> Object_Mesh(int modelId);  // none: a plain box in a colour of its own, or something that moves
std::vector<Mesh> Object_Frames(int modelId);  // with its movement; empty: the plain box

// The colour that the instance of a shiny model has; 0 for the others.
u32 Object_ShinyColour(int modelId);
ModelShape Object_AddShape(Payload& payload, int modelId, const std::vector<Mesh>& frames);
