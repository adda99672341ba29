// Remembers a part of OpenGL's state, to save calls that would change nothing. What these functions set may only be changed through them.
#pragma once
#include "renderer/draw_split.h"

struct PixelRect;

void GlState_Forget();  // call when other code may have changed OpenGL's state
void GlState_UseProgram(u32 program);
void GlState_BindTexture(u32 texture);
void GlState_BindVertexArray(u32 vertexArray);
void GlState_BindFramebuffer(u32 framebuffer, const PixelRect& viewport);  // framebuffer 0: the window
void GlState_SetScissor(bool on);
void GlState_SetScissorBox(int x, int y, int width, int height);  // y counts from the bottom
void GlState_SetStencilTest(bool on);
void GlState_SetFlat();  // turns off scissor, blending, depth and stencil
void GlState_SetAlphaBlend();
// framebuffer 0: the window
void GlState_Blit(u32 from, const PixelRect& fromRect, u32 to, const PixelRect& toRect, bool smooth);
void GlState_TextureDeleted(u32 texture);  // call after deleting a texture, since OpenGL may reuse its number

enum class StencilUse { Respect, Mark, Unknown };  // Respect: doesn't draw over pixels that were drawn with Mark
void GlState_SetStencil(StencilUse use);
void GlState_SetDepth(DepthMode mode);
void GlState_SetBlend(BlendMode mode);
