// Cuts triangles of models at the water line, which can also be the height of a reflecting floor.
#pragma once
#include "game/draw/model/draw_context.h"

struct CutVertex {
    SVec3 position;
    u16 uv;
    u32 colour;
    i32 below;  // distance below the water line; negative: above the line
    ProjectedPoint screen;
};

void Vertex_SplitAtWater(const ModelDrawContext& context, CutVertex& out, const CutVertex& a, const CutVertex& b);
// Sets the texture coordinates of `corner` from `triangle`. False: the arena is full.
bool Model_SplitTriangleAtWater(const ModelDrawContext& context, const ModelTriangle& triangle, CutVertex (&corner)[3]);
