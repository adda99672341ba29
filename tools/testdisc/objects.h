// Makes the models in the game's model table: crates, weapons, prizes, masks and others.
#pragma once
#include "core/ids/model.h"
#include "mesh.h"
#include "scenery.h"
#include <optional>

// Adds the models of the game's model table. scenes: true: with people on foot and speaking masks; false: boxes in place of the people, and masks that don't
// move.
void Objects_Add(Payload& payload, std::vector<At<ModelRecord>>& models, bool scenes);
std::optional<Mesh> Object_Mesh(int modelId);  // shape of a model at rest; none: the model is only made as an animation, or is a plain coloured box
std::vector<Mesh> Object_Frames(int modelId);  // all frames of a model, equal ones if nothing moves; empty: a plain coloured box

// Colour for the instances of a shiny model; 0: the model isn't shiny.
u32 Object_ShinyColour(int modelId);
ModelShape Object_AddShape(Payload& payload, int modelId, const std::vector<Mesh>& frames);
