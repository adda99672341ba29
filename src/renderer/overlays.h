// Small pictures over the finished frame: the pressed buttons of a pad, the 1280 x 800 canvas, single images.
#pragma once
#include "core/types.h"
#include "core/window_view.h"

void Renderer_DrawTextureQuad(u32 texture, const PixelRect& rect);  // uses the texture's transparency; rect: rows of the window from the bottom
void Overlay_DrawMarkerBox(const PixelRect& picture, int x, int y, int width, int height);  // draws a glow at a point of the pad's picture
void Present_PadOverlay();
void Present_Canvas();
bool Canvas_TakeClick(int& x, int& y);  // true: the left mouse button was just pressed; the point may lie outside the canvas
void Overlays_Destroy();
