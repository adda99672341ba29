// The batch that is being built: vertices, and the runs of them (splits) that share one render state. A flush hands the batch to the renderer. Also the state
// of the packet that is being decoded.
#pragma once
#include "psx/gpu/range_marks.h"
#include "renderer/draw.h"

struct DrawBatch {
    static constexpr int LargestPrimitive = 18;  // vertices of the largest primitive, a line through four points
    RenderVertex vertex[kMaxBatchVertices + LargestPrimitive];
    DrawSplit split[kMaxBatchSplits];
    i32 vertexCount, splitCount;
    i32 droppedPrimitives, droppedVertices;  // what didn't fit into the batch, for a message in the log
};
extern DrawBatch g_batch;

struct TextureSource {  // an ordinary RGBA texture that is used in place of video memory; texture 0: none
    u32 texture;
    i16 width, height;
};

struct PacketState {  // how the packet that is being decoded is drawn; some of these settings also hold for later packets
    PacketPlace place;
    i32 stencil;            // nonzero: marks the packet's pixels, and packets with 0 don't draw over marked pixels
    TextureSource texture;  // replaces the texture of all textured primitives, until the next packet with command B1
    bool outlines;          // true: only the edges of triangles are drawn, until the next packet with command B3
    const char* label;      // name of the splits in graphics debuggers; null for none
};
extern PacketState g_packet;

// Call before writing a primitive's vertices: opens a new split if the primitive needs another render state. readsDrawArea: the primitive's texture lies in the
// area that is being drawn to.
void Gpu_BeginSplit(bool semiTransparent, bool textured, bool readsDrawArea);
void Split_BreakForDepthless();  // call before committing vertices: vertices without depth get a split of their own if the current split writes depth
void Split_Close();              // lets the current split reach to the last committed vertex; later vertices may still join the split

void DrawPendingSplits(int midBatch);  // midBatch: 1 if the table of splits is full and the same batch goes on afterwards
void Gpu_ResetBatch();                 // forgets everything that hasn't been drawn yet

// Draws a batch: first the depth of splits with a pre-pass, then all splits.
// Deferred splits are drawn after the next flush point, or after the level's last split.
void Splits_Draw(const DrawSplit* splits, int count, void (*draw)(const DrawSplit&, DrawPass));

// Gpu_SetTextureSourceC sets the texture for pages of TexPage::SourceA with tag 15. Gpu_SetVramSubstitute sets the texture for pages of TexPage::SourceD.
// Texture 0: these pages use video memory.
void Gpu_SetTextureSourceC(u32 texture, int width, int height);
void Gpu_SetVramSubstitute(u32 texture);

// For developers: set `on` in a debugger, and the game draws the same packets again and again, with triangle number `polygon` of the batch in red and its
// vertices in the log. The keys Up and Down change `polygon`.
struct PolygonInspector {
    bool on;
    i32 polygon;
};
extern PolygonInspector g_polygonInspector;
