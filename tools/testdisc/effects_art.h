// Makes the models of effects and hazards, for example explosions, shields, animals and machines. Most of them are animated.
#pragma once
#include "mesh.h"

std::vector<Mesh> Effects_Frames(int modelId);  // frames of the model's only animation; empty: the model isn't made here
