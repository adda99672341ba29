// Cuts triangles of moving scenery that reach behind the camera, at a plane in front of the camera.
#pragma once
#include "game/draw/model/model_strips.h"

enum class NearClip { InFront, Done, ArenaFull };
// distance of the plane from the camera; 0: the instance isn't moving scenery, or doesn't reach that near
i32 Model_NearDistance(const ModelDrawContext& context);
NearClip Model_ClipStripTriangle(const ModelDrawContext& context, u32 command);
