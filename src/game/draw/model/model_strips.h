// Walks the command list of a model: strips and fans of triangles.
#pragma once
#include "game/draw/model/draw_context.h"

// Each draws the whole model and gives false when the arena is full.
bool Model_DrawStrips(ModelDrawContext& context);
bool Model_DrawCutAtWater(ModelDrawContext& context);
bool Model_DrawReflected(ModelDrawContext& context);
