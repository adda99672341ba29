// Draws over the finished frame.
#pragma once
#include "core/types.h"
#include "core/window_view.h"

// rect: in pixels of the window, rows from the bottom
void Renderer_DrawTextureQuad(u32 texture, const PixelRect& rect);
// Draws a glowing mark for a pressed button or a stick. `picture`: the pad's place in the window; the other values: in the same units as `kPadPictureWidth`.
void Overlay_DrawMarkerBox(const PixelRect& picture, int x, int y, int width, int height);
void Present_PadOverlay();
void Present_Canvas();
bool Canvas_TakeClick(int& x, int& y);  // true: a new click of the left mouse button, maybe outside of the canvas
void Overlays_Destroy();
