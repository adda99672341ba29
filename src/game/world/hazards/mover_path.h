// Moves and turns movers along their paths.
#pragma once
#include "game/world/hazards/movers.h"

void Mover_FollowPointPath(Instance& instance, Mover& state, const MoverPath& path, const MoverDescription& description, Matrix& matrix, i32 elapsedMs);
int Mover_FollowTimedPath(Instance& instance, Mover& state, const MoverPath& path, const MoverDescription& description, Matrix& matrix,
                          i32 elapsedMs);  // returns 1 while the mover is hidden
// turns a mover with MoverFlag::FacesWay gently into the direction x, z
void Motion_SmoothFacingMatrix(float (&facing)[2], u32 flags, Matrix& matrix, float x, float z, i32 elapsedMs);
void Matrix_AxisRotation(Matrix& matrix, int axis, i32 angle);  // axis: 0 x, 1 y, 2 z; keeps the translation
