// The clock weapon's effect on a player's view: the picture wobbles, or flashes white.
#pragma once
#include "core/types.h"

struct CameraView;

// Distorts the view in this frame. amount: 4096 and more is full strength, below 0 the flash. The wobble starts one frame after the first call, since the
// picture of the frame before has to be marked.
void View_SetDistortion(const CameraView& view, i32 amount);
