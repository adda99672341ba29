// The clock effect on a player's view: it wobbles through pictures of itself, or flashes white.
#pragma once
#include "core/types.h"

struct CameraView;

// For this frame. 4096 and more: full strength; below 0 the flash. The wobble starts a frame after the first call, even one with 0.
void View_SetDistortion(const CameraView& view, i32 amount);
