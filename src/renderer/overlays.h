// Draws over the finished frame: the pressed buttons of a pad, the program's own drawing surface (canvas.h), single images.
#pragma once
#include "core/types.h"
#include "core/window_view.h"

// draws an image over the finished frame, with its transparency; rect: in pixels of the window, rows from the bottom
void Renderer_DrawTextureQuad(u32 texture, const PixelRect& rect);
// Draws the glow of a pressed button or of a stick; (x, y) is its centre. `picture`: the pad's place in the window; the other values count in the units of
// kPadPictureWidth.
void Overlay_DrawMarkerBox(const PixelRect& picture, int x, int y, int width, int height);
void Present_PadOverlay();
void Present_Canvas();
bool Canvas_TakeClick(int& x, int& y);  // true: the left mouse button is down, and wasn't at the last call; the point may lie outside the canvas
void Overlays_Destroy();
