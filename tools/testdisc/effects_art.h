// Makes models of effects and hazards, such as explosions, shields and animals.
#pragma once
#include "mesh.h"
#include <optional>

std::vector<Mesh> Effects_Frames(int modelId);  // empty: the model isn't made here

// Light, which is painted grey. Models in different colours share the shape of the model `shape`.
struct EffectColour {
    int shape;
    Colour colour;  // 0x808080 leaves the picture as it is
};
std::optional<EffectColour> Effects_ColourOf(int modelId);
