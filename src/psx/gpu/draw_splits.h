// The batch that is being built: vertices, and splits, which are runs of vertices with one render state.
#pragma once
#include "psx/gpu/range_marks.h"
#include "renderer/draw.h"

struct DrawBatch {
    static constexpr int LargestPrimitive = 18;  // vertices of a line through four points
    RenderVertex vertex[kMaxBatchVertices + LargestPrimitive];
    DrawSplit split[kMaxBatchSplits];
    i32 vertexCount, splitCount;
    i32 droppedPrimitives, droppedVertices;
};
extern DrawBatch g_batch;

struct TextureSource {  // an RGBA texture used in place of video memory; texture 0: none
    u32 texture;
    i16 width, height;
};

struct PacketState {
    PacketPlace place;
    i32 stencil;            // nonzero: triangles mark their pixels; 0: triangles don't draw over marked pixels
    TextureSource texture;  // replaces the texture of all textured primitives, until the next packet with command B1
    bool outlines;          // true: only the edges of triangles are drawn, until the next packet with command B3
    const char* label;      // name of the splits in graphics debuggers; null for none
};
extern PacketState g_packet;

// Call before writing a primitive's vertices. `readsDrawArea`: the texture may lie in the area that is being drawn to.
void Gpu_BeginSplit(bool semiTransparent, bool textured, bool readsDrawArea);
void Split_BreakForDepthless();  // call before committing vertices: vertices without depth get a split of their own if the current split writes depth
void Split_Close();              // lets the current split reach to the last committed vertex; later vertices may still join the split

void DrawPendingSplits(int midBatch);  // `midBatch`: 1 if the table of splits is full and the same batch goes on afterwards
void Gpu_ResetBatch();

// Deferred splits are drawn before the next split with `flushPoint`, or after the level's last split.
void Splits_Draw(const DrawSplit* splits, int count, void (*draw)(const DrawSplit&, DrawPass));

// Sets the texture that replaces video memory for texture pages of `TexPage::SourceA` with tag 15. Texture 0: these pages use video memory.
void Gpu_SetTextureSourceC(u32 texture, int width, int height);
// Loads a picture into the renderer's extra page, which replaces video memory for texture pages of `TexPage::SourceD`. rect: the picture's place there; false:
// there is no renderer, or `rect` doesn't fit
bool Gpu_LoadExtraPicture(const VramRect& rect, const u16* texels);

// For developers: set `on` in a debugger, and the same packets are drawn repeatedly, with triangle `polygon` in red.
struct PolygonInspector {
    bool on;
    i32 polygon;
};
extern PolygonInspector g_polygonInspector;
