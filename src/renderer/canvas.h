// The program's own drawing surface over the game's picture. Colours are 0xAABBGGRR.
#pragma once
#include "core/types.h"

constexpr int kCanvasWidth = 1280, kCanvasHeight = 800;

struct OverlayCanvas {
    bool shown;
    bool (*mayStay)();  // returns false to hide the surface; null: no such check
    bool isFresh;       // the pixels have changed since they were last shown
    u32 pixels[kCanvasWidth * kCanvasHeight];
};
extern OverlayCanvas g_canvas;
void Canvas_Show(bool (*mayStay)());  // also clears the surface
void Canvas_Hide();

void Overlay_FillRect(int x, int y, int width, int height, u32 colour);
void Overlay_DrawLine(int x0, int y0, int x1, int y1, u32 colour, int size);
void Overlay_DrawRectFrame(int x, int y, int width, int height, u32 colour, int thickness);
void Overlay_DrawDisc(int centreX, int centreY, int radius, u32 colour, int thickness);  // thickness 0: a filled disc
void Overlay_DrawStatusMark(int x, int y, int kind);                                     // kind: 2 a tick, 1 a ring, otherwise a dash
void Overlay_BlitImage(const u32* pixels, int width, int height, int x, int y, int outWidth, int outHeight, u32 tint);

int Overlay_TextWidth(const char* text, int length, int size);
// Text wider than `maxWidth` is drawn smaller. A * @ [ or ^ that stands alone is drawn as a button of the pad.
void Overlay_DrawText(const char* text, int x, int y, int size, u32 colour, int maxWidth);

struct CanvasGlyph {
    int width, height;
    const u32* pixels;  // null: the font leaves this character blank
};
const CanvasGlyph& CanvasFont_Glyph(u8 character, int size);
inline constexpr int CanvasFontColumns = 5, CanvasFontRows = 7;
bool CanvasFont_Point(u8 character, int column, int row);  // true: the character has this point; lower-case letters look like capitals
