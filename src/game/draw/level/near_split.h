// A texture looks more distorted the nearer its quad is. So a quad with a near corner is drawn in pieces, which are divided again if they are near.
#pragma once
#include "game/draw/level/polygon.h"
#include "game/draw/level/quad.h"

struct QuadDrawing {  // common values of a quad's pieces
    PrimArena& arena;
    const SplitFamily& family;
    u32* entry;
    bool nearPlane;    // parts may lie at or in front of the near plane
    bool translucent;  // drawn from both sides, unless completely black
};

// Returns the visible ones of the wanted Triangles. For a quad that reaches the near plane, the pass there decides.
u32 Quad_VisibleTriangles(const QuadDrawing& drawing, const LevelQuad& quad, u32 wanted);
void NearSplit_Draw(const QuadDrawing& drawing, const LevelQuad& quad, u32 triangles);

u32 Quad_NearCorners(const LevelQuad& quad, i32 depth);  // bit n: corner n
// Draws one shape of a quad. The middles have to be in points 4 to 8 already.
void NearSplit_DrawShape(const QuadDrawing& drawing, const SplitShape& shape, VertexBlock& points);
