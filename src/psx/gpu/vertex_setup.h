// Turns a packet's positions, texture words and colours into vertices. A primitive's vertices are first written behind the end of the batch (DrawBatch); the
// functions with Commit in their names make them part of the batch.
#pragma once
#include "psx/gpu/draw_splits.h"

#include <span>

struct TargetOrigin {
    float x, y;
};
// offset from a packet's coordinates to positions in the render target: the frame's picture, or the draw area if that is elsewhere in video memory
TargetOrigin Gpu_TargetOrigin();

inline constexpr u32 NeutralColour = 0x808080;  // colour of a textured primitive whose texels are shown unchanged

struct TextureWords {
    u16 page, palette;
    bool dither;  // true: the polygon's colours are dithered, even if `page` doesn't ask for that
};

// The corners of a quad are in the console's order: if it stands upright, the upper two, then the lower two. The words are passed by address, since the address
// leads to a word's precise position.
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
void Vertex_SetLineQuad(RenderVertex* v, const LineEnd& a, const LineEnd& b);  // one pixel thick; a, b: in the order of Line_OrderEndpoints

// true: the console leaves out a triangle of this size: 1024 pixels wide (less in wide pictures) or 512 high
bool Gpu_PrimTooLarge(std::span<const u32* const, 3> xy);
bool Gpu_TexPageInRegion(u16 page);  // true: the texture may lie in the picture that is being drawn, so what is drawn so far must be in video memory first

void Quad_ExpandToTriangles();  // turns the four corners that aren't committed yet into the six vertices of two triangles
void Poly_CommitTriangle(std::span<const u32* const, 3> xy);
void Poly_CommitQuad(std::span<const u32* const, 4> xy);
void Vertex_CommitQuad();  // for lines and rectangles, which are drawn whatever their size
