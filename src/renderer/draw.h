// Vertices and draw splits to OpenGL, with a cache of OpenGL's state so that nothing is sent twice.
#pragma once
#include "renderer/draw_split.h"

enum class DrawPass {
    Normal,
    DepthFirst,  // the pre-pass
    OverDepth    // the second half of a split whose first half is drawn: depth test, no writes
};

void NativeRenderer_UpdateVertexBuffer(const RenderVertex* vertices, int count);  // once per flush
void DrawSplit_Draw(const DrawSplit& split, DrawPass pass);
void Draw_SetDepthMode(DepthMode mode);
void Area_EndFrame();                          // after the last split of a flush
void Scene_WriteToVram(const VramRect& rect);  // what is drawn so far becomes a texture

u32 Renderer_WhiteTexture();  // for primitives without a texture
u32 Renderer_VramTexture();
u32 Texture_CreateRgba(int width, int height);
u32 Texture_CreateLinearRgba(int width, int height, const void* pixels);
void Texture_UpdateRgba(u32 texture, int width, int height, const void* pixels);
void Texture_Delete(u32 texture);
