// Developers see what players see.
#include "game/world/dev_camera.h"

int Dev_CameraOverride(i32, i16*, i16*) { return 0; }
