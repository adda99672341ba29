// Pictures of models, for the contact sheet.
#pragma once
#include "mesh.h"

Picture Mesh_Show(const Mesh& mesh, int size, double yaw);  // from the front and a little from above
