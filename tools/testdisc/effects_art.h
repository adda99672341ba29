// Models of blasts, shields, flames, beasts and machines. All of them move.
#pragma once
#include "mesh.h"

std::vector<Mesh> Effects_Frames(int modelId);  // the model's only animation; empty for other models
