// The clock weapon's effect on a player's view: the picture wobbles, or flashes white.
#pragma once
#include "core/types.h"

struct CameraView;

// amount: 4096 is full strength, below 0 the flash. The wobble starts a frame after the first call, since the last picture has to be marked.
void View_SetDistortion(const CameraView& view, i32 amount);
