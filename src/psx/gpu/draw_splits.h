// The batch that is being built: vertices, and the runs of them (splits) that share one render state. A flush hands it to the renderer.
#pragma once
#include "psx/gpu/range_marks.h"
#include "renderer/draw.h"

struct DrawBatch {
    static constexpr int LargestPrimitive = 18;  // vertices of a line through four points
    RenderVertex vertex[kMaxBatchVertices + LargestPrimitive];
    DrawSplit split[kMaxBatchSplits];
    i32 vertexCount, splitCount;
    i32 droppedPrimitives, droppedVertices;  // for which there was no room
};
extern DrawBatch g_batch;

struct TextureSource {  // an ordinary RGBA texture; 0 none
    u32 texture;
    i16 width, height;
};

struct PacketState {  // of the packet that is being decoded
    PacketPlace place;
    i32 stencil;            // nonzero: its pixels are marked, later packets of the frame leave them alone
    TextureSource texture;  // replaces every primitive's texture until the next such packet
    bool outlines;          // only the edges of polygons are drawn, until the next such packet
    const char* label;      // names its splits, until the flush
};
extern PacketState g_packet;

void Gpu_BeginSplit(bool semiTransparent, bool textured, bool readsDrawArea);  // before a primitive's vertices are written
void Split_BreakForDepthless();                                                // after them, before they count
void Split_Close();                                                            // its vertices are counted up to here

void DrawPendingSplits(int midBatch);  // 1 only when the table overflows in the middle of a batch
void Gpu_ResetBatch();                 // forgets what was not drawn yet

// The order in which a batch is drawn: depth first, then all splits, those that wait for the end of their run after it.
void Splits_Draw(const DrawSplit* splits, int count, void (*draw)(const DrawSplit&, DrawPass));

// Textures to which pages with the right upper bits are routed; texture 0 unsets.
void Gpu_SetTextureSourceC(u32 texture, int width, int height);
void Gpu_SetVramSubstitute(u32 texture);

struct PolygonInspector {  // for developers, from a debugger: the frame stands still and the polygon turns red
    bool on;
    i32 polygon;
};
extern PolygonInspector g_polygonInspector;
