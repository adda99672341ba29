// Fixed cameras and tours for developers.
#pragma once
#include "core/types.h"

int Dev_CameraOverride(i32 camera, i16 position[3], i16 angles[3]);  // 1 when it has set both
