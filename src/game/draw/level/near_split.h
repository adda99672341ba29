// Textures on a quad bend the more the nearer it is. So a quad with a near corner is drawn in pieces, and these once more when they are near.
#pragma once
#include "game/draw/level/polygon.h"
#include "game/draw/level/quad.h"

struct QuadDrawing {  // what the pieces of a quad share
    PrimArena& arena;
    const SplitFamily& family;
    u32* entry;
    bool nearPlane;    // parts may lie at or before the near plane
    bool translucent;  // drawn from both sides, but for what has faded to black
};

// Of these Triangles the ones to draw. A quad that reaches the near plane is for the pass there to judge.
u32 Quad_VisibleTriangles(const QuadDrawing& drawing, const LevelQuad& quad, u32 wanted);
void NearSplit_Draw(const QuadDrawing& drawing, const LevelQuad& quad, u32 triangles);

u32 Quad_NearCorners(const LevelQuad& quad, i32 depth);  // bit n: corner n
// Draws one shape of a quad whose middles are there already, in points 4 to 8.
void NearSplit_DrawShape(const QuadDrawing& drawing, const SplitShape& shape, VertexBlock& points);
