// Remembers OpenGL's state, so that a value that is already set isn't set again. Change this state only through these functions.
#pragma once
#include "renderer/draw_split.h"

struct PixelRect;

void GlState_Forget();  // call when other code may have changed OpenGL's state
void GlState_UseProgram(u32 program);
void GlState_BindTexture(u32 texture);
void GlState_BindVertexArray(u32 vertexArray);
void GlState_BindFramebuffer(u32 framebuffer, const PixelRect& viewport);  // framebuffer 0: the window
void GlState_SetScissor(bool on);
void GlState_SetScissorBox(int x, int y, int width, int height);  // y counts rows from the bottom
void GlState_SetStencilTest(bool on);
void GlState_SetFlat();        // turns off scissor, blending, depth and stencil
void GlState_SetAlphaBlend();  // blends by alpha; for overlays
// copies colours and scales them to the size of `toRect`; framebuffer 0: the window
void GlState_Blit(u32 from, const PixelRect& fromRect, u32 to, const PixelRect& toRect, bool smooth);
void GlState_TextureDeleted(u32 texture);  // call after deleting a texture, since OpenGL may give its number to a new one

enum class StencilUse { Respect, Mark, Unknown };  // Respect doesn't draw over pixels that were drawn with Mark; Unknown: only the state after GlState_Forget
void GlState_SetStencil(StencilUse use);
void GlState_SetDepth(DepthMode mode);
void GlState_SetBlend(BlendMode mode);
