// Cuts a triangle, or its reflection, that crosses the water into up to three pieces, at the instance's splitHeight. The pieces below have a
// look of their own.
#pragma once
#include "game/draw/model/draw_context.h"

struct CutVertex {
    SVec3 position;
    u16 uv;
    u32 colour;
    i32 below;  // distance below the water line
    ProjectedPoint screen;
};

void Vertex_SplitAtWater(const ModelDrawContext& context, CutVertex& out, const CutVertex& a, const CutVertex& b);
// `corner` holds everything but the texture coordinates, which come from `triangle`. False: the arena is full.
bool Model_SplitTriangleAtWater(const ModelDrawContext& context, const ModelTriangle& triangle, CutVertex (&corner)[3]);
