// The race camera does not move yet.
#include "game/world/race_camera.h"

void Camera_Update(Thread*) {}
