// Cameras for developers, set by environment variables.
#pragma once
#include "core/types.h"

void Dev_ReadCameraSwitches();  // reads the environment variables anew, for tests that change them
// returns 1 if `position` and `angles` were replaced, else 0; only camera 0 can be replaced
int Dev_CameraOverride(i32 camera, i16 position[3], i16 angles[3]);
// Changes one component of the first player's camera in a single frame. Call after the game's own camera. Returns the component's index; -1: none.
int Dev_ApplyNudge(i32 camera, i16 position[3], i16 angles[3]);

inline constexpr int DevObjectCount = 1024;
extern i32 g_devObjectPositions[DevObjectCount][3];  // last positions of the level's movers, by index; cameras of a tour are placed relative to them
