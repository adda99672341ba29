// Draws the strips and fans of triangles in a model's command list.
#pragma once
#include "game/draw/model/draw_context.h"

// False: the arena is full.
bool Model_DrawStrips(ModelDrawContext& context);
bool Model_DrawCutAtWater(ModelDrawContext& context);
bool Model_DrawReflected(ModelDrawContext& context);
