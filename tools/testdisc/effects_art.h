// Blasts, shields, flames, beasts and machines. All of them move.
#pragma once
#include "mesh.h"

std::vector<Mesh> Effects_Frames(int modelId);  // of the one animation; empty for other things
