// Cuts moving scenery where the scenery comes too near to the camera.
#pragma once
#include "game/draw/model/model_strips.h"

enum class NearClip { InFront, Done, ArenaFull };
// distance of the cutting plane; 0: the model isn't cut
i32 Model_NearDistance(const ModelDrawContext& context);
NearClip Model_ClipStripTriangle(const ModelDrawContext& context, u32 command);
