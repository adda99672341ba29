// Triangles of moving scenery that reach behind the camera are cut at a plane in front of it.
#pragma once
#include "game/draw/model/model_strips.h"

enum class NearClip { InFront, Done, ArenaFull };
i32 Model_NearDistance(const ModelDrawContext& context);  // of the plane; 0 for an instance that needs none
NearClip Model_ClipStripTriangle(const ModelDrawContext& context, u32 command);
