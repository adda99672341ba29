// Draws over the finished frame: the pressed buttons of a pad, the canvas, single images.
#pragma once
#include "core/types.h"
#include "core/window_view.h"

void Renderer_DrawTextureQuad(u32 texture, const PixelRect& rect);  // uses the texture's transparency; rect: in the window's pixels, rows from the bottom
void Overlay_DrawMarkerBox(const PixelRect& picture, int x, int y, int width, int height);  // draws a glow; (x, y): its centre in the pad's picture
void Present_PadOverlay();
void Present_Canvas();
bool Canvas_TakeClick(int& x, int& y);  // true: the left mouse button was just pressed; the point may lie outside the canvas
void Overlays_Destroy();
