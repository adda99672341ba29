// Cuts triangles of moving scenery that reach behind the camera, at a plane in front of the camera.
#pragma once
#include "game/draw/model/model_strips.h"

enum class NearClip { InFront, Done, ArenaFull };
i32 Model_NearDistance(const ModelDrawContext& context);  // distance of the plane; 0 for an instance that isn't cut
NearClip Model_ClipStripTriangle(const ModelDrawContext& context, u32 command);
