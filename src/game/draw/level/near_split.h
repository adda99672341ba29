// Draws near quads in pieces, so that their textures don't look distorted.
#pragma once
#include "game/draw/level/polygon.h"
#include "game/draw/level/quad.h"

struct QuadDrawing {
    PrimArena& arena;
    const SplitFamily& family;
    u32* entry;
    bool nearPlane;    // true: the quad may reach the near plane; its polygons that do are left to `NearList_Draw`
    bool translucent;  // always blended, and visible from both sides
};

// Returns which of the wanted Triangles are visible. For a quad at the near plane, the result can name too many.
u32 Quad_VisibleTriangles(const QuadDrawing& drawing, const LevelQuad& quad, u32 wanted);
void NearSplit_Draw(const QuadDrawing& drawing, const LevelQuad& quad, u32 triangles);

u32 Quad_NearCorners(const LevelQuad& quad, i32 depth);  // bit n: corner n is nearer than `depth`
// All nine points must be projected already and have texture coordinates.
void NearSplit_DrawShape(const QuadDrawing& drawing, const SplitShape& shape, VertexBlock& points);
