// A triangle that reaches through the water, or its mirror image, falls into up to three pieces at the instance's height. The pieces below have
// a look of their own.
#pragma once
#include "game/draw/model/draw_context.h"

struct CutVertex {
    SVec3 position;
    u16 uv;
    u32 colour;
    i32 below;  // how far under the water line
    ProjectedPoint screen;
};

void Vertex_SplitAtWater(const ModelDrawContext& context, CutVertex& out, const CutVertex& a, const CutVertex& b);
// The corners' points and colours are filled in; the texture coordinates come from the triangle. False when the arena is full.
bool Model_SplitTriangleAtWater(const ModelDrawContext& context, const ModelTriangle& triangle, CutVertex (&corner)[3]);
