// Makes models of effects and hazards, such as explosions, shields and animals.
#pragma once
#include "mesh.h"

std::vector<Mesh> Effects_Frames(int modelId);  // empty: the model isn't made here
