// Makes the models in the game's model table: crates, weapons, prizes, masks and others.
#pragma once
#include "core/ids/model.h"
#include "mesh.h"
#include "scenery.h"
#include <optional>

// The racers on foot aren't among these models. `scenes`: with masks that speak
void Objects_Add(Payload& payload, std::vector<At<ModelRecord>>& models, bool scenes);
std::optional<Mesh> Object_Mesh(int modelId);  // none: only `Object_Frames` may have the model
std::vector<Mesh> Object_Frames(int modelId);  // equal frames if nothing moves; empty if the function doesn't know the model

// 0: the model isn't shiny
u32 Object_ShinyColour(int modelId);
ModelShape Object_AddShape(Payload& payload, int modelId, const std::vector<Mesh>& frames);
