// Draws models as pictures, for the racers' portraits and for the sheet that shows all textures and most models.
#pragma once
#include "mesh.h"

Picture Mesh_Show(const Mesh& mesh, int size, double yaw, double tilt = 0.4);  // yaw 0: from the front; tilt: how far the view looks down, in radians
