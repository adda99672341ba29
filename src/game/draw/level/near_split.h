// Draws a quad in pieces if one of its corners is near, since the texture of a large near quad looks distorted. Near pieces are divided again.
#pragma once
#include "game/draw/level/polygon.h"
#include "game/draw/level/quad.h"

struct QuadDrawing {  // how a quad is drawn, with all pieces into which the quad is divided
    PrimArena& arena;
    const SplitFamily& family;
    u32* entry;
    bool nearPlane;    // true: the quad may reach the near plane; its polygons that do are left to `NearList_Draw`
    bool translucent;  // always blended, and visible from both sides
};

// Returns the visible ones of the wanted Triangles. A quad that reaches the near plane is tested later, by `NearList_Draw`; for such a quad the result can name
// too many triangles.
u32 Quad_VisibleTriangles(const QuadDrawing& drawing, const LevelQuad& quad, u32 wanted);
void NearSplit_Draw(const QuadDrawing& drawing, const LevelQuad& quad, u32 triangles);

u32 Quad_NearCorners(const LevelQuad& quad, i32 depth);  // bit n: corner n is nearer than `depth`
// Draws a quad in the pieces of `shape`. All nine points must be projected already and have texture coordinates.
void NearSplit_DrawShape(const QuadDrawing& drawing, const SplitShape& shape, VertexBlock& points);
