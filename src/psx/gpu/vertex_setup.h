// Turns a packet's words into vertices behind the end of the batch. Only functions with "Commit" in their names add vertices to the batch.
#pragma once
#include "psx/gpu/draw_splits.h"

#include <span>

struct TargetOrigin {
    float x, y;
};
// offset from a packet's coordinates to positions in the render target
TargetOrigin Gpu_TargetOrigin();

inline constexpr u32 NeutralColour = 0x808080;  // a textured primitive of this colour shows its texels unchanged

struct TextureWords {
    u16 page, palette;
    bool dither;  // true: asks for dithered colours, even if `page` doesn't
};

// A quad has the triangles 0 1 2 and 1 2 3. `xy`: pointers into the packet, since precise positions are found by address.
void Vertex_SetPositions(RenderVertex* v, std::span<const u32* const> xy, bool textured);
void Vertex_SetTexture(RenderVertex* v, std::span<const u32* const> uv, const TextureWords& words);
void Vertex_SetUntextured(RenderVertex* v, int count, bool dither);
void Vertex_SetColours(RenderVertex* v, std::span<const u32> rgb);

struct PixelPoint {
    i32 x, y;
};
struct ScreenSize {
    i32 width, height;
};
void Vertex_SetRectPositions(RenderVertex* v, PixelPoint at, ScreenSize size);
void Vertex_SetRectTexture(RenderVertex* v, u32 uv, const TextureWords& words, ScreenSize size);

struct LineEnd {
    PixelPoint at;
    u32 rgb;
};
void Line_OrderEndpoints(LineEnd& a, LineEnd& b);                              // puts the left end first; of two ends with the same x the upper one
void Vertex_SetLineQuad(RenderVertex* v, const LineEnd& a, const LineEnd& b);  // one pixel thick; `a`, `b`: in the order of `Line_OrderEndpoints`

// True: the console leaves out triangles of this size.
bool Gpu_PrimTooLarge(std::span<const u32* const, 3> xy);
bool Gpu_TexPageInRegion(u16 page);  // true: the texture may lie in the area that is being drawn to

void Quad_ExpandToTriangles();
void Poly_CommitTriangle(std::span<const u32* const, 3> xy);
void Poly_CommitQuad(std::span<const u32* const, 4> xy);
void Vertex_CommitQuad();  // for lines and rectangles, which are drawn whatever their size
