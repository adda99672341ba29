// Fixed cameras, tours and nudges for developers. Their environment variables are read at the first call.
#pragma once
#include "core/types.h"

void Dev_ReadCameraSwitches();                                       // reads the variables again, for tests
int Dev_CameraOverride(i32 camera, i16 position[3], i16 angles[3]);  // 1 if both were set
int Dev_ApplyNudge(i32 camera, i16 position[3], i16 angles[3]);      // call after the game's own camera; returns the component to change, -1 none

inline constexpr int DevObjectCount = 1024;
extern i32 g_devObjectPositions[DevObjectCount][3];  // last recorded positions of the movers, by number; the camera tour stops there
