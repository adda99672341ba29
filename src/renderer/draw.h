// Draws vertices with OpenGL: into the frame's picture, or into an area of video memory alone.
#pragma once
#include "renderer/console_asks.h"
#include "renderer/textures.h"

enum class DrawPass {
    Normal,
    DepthFirst,  // for splits with `prePass`: draws only their depth, before any split gets its colours
    OverDepth    // for splits with `redrawReadOnly`: draws only the semi-transparent texels, and writes no depth
};

void NativeRenderer_UpdateVertexBuffer(const RenderVertex* vertices, int count);  // call before drawing the splits that use these vertices
void DrawSplit_Draw(const DrawSplit& split, DrawPass pass);
void Draw_SetDepthMode(DepthMode mode);
void Area_EndFrame();  // call after the last split of a batch; puts drawings that aren't part of the frame's picture into video memory
// converts a picture to the console's pixels and writes it into video memory, scaled to the size of `rect`
void Target_WriteToVram(u32 texture, const VramRect& rect);
void Scene_WriteToVram(const VramRect& rect);  // writes what has been drawn of the frame so far into this part of video memory

void Target_ClearDepth(const struct RenderTarget& target);  // clears depth and stencil, but not the colours
// fills the whole target with this part of video memory; also clears depth and stencil
void Target_FillFromVram(const struct RenderTarget& target, const VramRect& rect);
void Area_Drop();  // call when video memory gets new contents: forgets drawings that haven't been written into video memory yet

void Draw_Create();  // creates the shaders and vertex buffers for splits
void Draw_Destroy();
// Converts `rect`, a part of video memory, to pixels of a target that shows the part `picture`. What lies outside `picture` is cut off; rows count from the
// bottom.
struct PixelRect Picture_ToTarget(const VramRect& rect, const VramRect& picture, const struct RenderTarget& target);
