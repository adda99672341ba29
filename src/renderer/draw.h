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
void Target_WriteToVram(u32 texture, const VramRect& rect);  // writes a picture's pixels into video memory, in the console's format
void Scene_WriteToVram(const VramRect& rect);                // writes the frame, as far as it is drawn, into this part of video memory

void Target_ClearDepth(const struct RenderTarget& target);                          // also clears the stencil
void Target_FillFromVram(const struct RenderTarget& target, const VramRect& rect);  // fills the whole target; also clears depth and stencil
void Area_Drop();                                                                   // forgets what was drawn into an area and isn't in video memory yet

void Draw_Create();  // creates the shaders and vertex buffers for splits
void Draw_Destroy();
// The part of `rect` inside `picture`, in pixels of a target that shows all of `picture`; rows from the bottom.
struct PixelRect Picture_ToTarget(const VramRect& rect, const VramRect& picture, const struct RenderTarget& target);
