// Draws models as pictures.
#pragma once
#include "mesh.h"

Picture Mesh_Show(const Mesh& mesh, int size, double yaw, double tilt = 0.4);  // `yaw` 0: from the front; `tilt`: how far the view looks down, in radians
