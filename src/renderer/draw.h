// Draws vertices with OpenGL.
#pragma once
#include "renderer/console_asks.h"
#include "renderer/textures.h"

enum class DrawPass {
    Normal,
    DepthFirst,  // draws only the depth of splits with `prePass`
    OverDepth    // draws only semi-transparent texels of splits with `redrawReadOnly`
};

void NativeRenderer_UpdateVertexBuffer(const RenderVertex* vertices, int count);  // call before drawing splits that use these vertices
void DrawSplit_Draw(const DrawSplit& split, DrawPass pass);
void Draw_SetDepthMode(DepthMode mode);
void Area_EndFrame();  // call after the last split of a batch; puts drawings that aren't part of the frame's picture into video memory
// converts a picture to the console's pixels, scaled to `rect`
void Target_WriteToVram(u32 texture, const VramRect& rect);
void Scene_WriteToVram(const VramRect& rect);  // writes what has been drawn of the frame so far into this part of video memory

void Target_ClearDepth(const struct RenderTarget& target);  // clears depth and stencil, but not the colours
// also clears depth and stencil
void Target_FillFromVram(const struct RenderTarget& target, const VramRect& rect);
void Area_Drop();  // forgets what was drawn into `g_targets.area`; call when all of video memory gets new contents

void Draw_Create();  // creates the shaders and vertex buffers for splits
void Draw_Destroy();
// Converts `rect` to pixels of a target that shows `picture`; both are parts of video memory. The result's rows count from the bottom.
struct PixelRect Picture_ToTarget(const VramRect& rect, const VramRect& picture, const struct RenderTarget& target);
