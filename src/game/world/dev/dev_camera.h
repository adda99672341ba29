// Fixed cameras, tours and nudges for developers. Their switches are read on the first question.
#pragma once
#include "core/types.h"

void Dev_ReadCameraSwitches();                                       // anew, for tests
int Dev_CameraOverride(i32 camera, i16 position[3], i16 angles[3]);  // 1 when it has set both
int Dev_ApplyNudge(i32 camera, i16 position[3], i16 angles[3]);      // after the game's own camera; the component, -1 for none

inline constexpr int DevObjectCount = 1024;
extern i32 g_devObjectPositions[DevObjectCount][3];  // of the movers by number, as last recorded: the tour's stops go by them
