// Cameras for developers: fixed ones, tours, and a change of the game's camera in a single frame. Their environment variables are read at the first call.
#pragma once
#include "core/types.h"

void Dev_ReadCameraSwitches();  // reads the environment variables again; for tests that change them
// returns 1 if a developer's camera has replaced `position` and `angles`, else 0. Works for camera 0 only
int Dev_CameraOverride(i32 camera, i16 position[3], i16 angles[3]);
// Changes one component of the first player's camera in a single frame. VEK_DEV_NUDGE names the component: pitch, yaw, roll, x, y or z. Call it after the
// game's own camera. Returns the component's index; -1 none.
int Dev_ApplyNudge(i32 camera, i16 position[3], i16 angles[3]);

inline constexpr int DevObjectCount = 1024;
extern i32 g_devObjectPositions[DevObjectCount][3];  // last positions of the level's movers, by index; cameras of a tour are placed relative to them
