// Writers of plain drawing packets. Each puts its packet at the arena's cursor and at the head of an ordering-table entry's list, and returns the
// packet's token. Nobody looks at the end of the arena here: the callers reserve room first. Colours are RGB, positions x low and y high.
#pragma once
#include "game/engine/formats/icon_format.h"
#include "game/engine/view/display_buffer.h"

namespace PolyCode {  // top byte of a packet's first colour word
inline constexpr u32 F3 = 0x20, F4 = 0x28, FT4 = 0x2C, G3 = 0x30, G4 = 0x38, GT4 = 0x3C;
}

u32 Prim_AddPolyF4(PrimArena& arena, u32* entry, u32 rgb, u32 xy0, u32 xy1, u32 xy2, u32 xy3);
u32 Prim_AddPolyG4(PrimArena& arena, u32* entry, u32 rgb0, u32 xy0, u32 rgb1, u32 xy1, u32 rgb2, u32 xy2, u32 rgb3, u32 xy3);
u32 Prim_AddPolyG3(PrimArena& arena, u32* entry, u32 rgb0, u32 xy0, u32 rgb1, u32 xy1, u32 rgb2, u32 xy2);
struct ScreenRect {
    i16 x, y, width, height;
};
u32 Prim_AddFill(PrimArena& arena, u32* entry, u32 rgb, const ScreenRect& rect);  // of video memory: takes no notice of the drawing area

// The builders below do look: with the arena full they write nothing, and what follows in the frame is missing as well.
u32 Prim_AddRectF4(const ScreenRect& rect, u32 rgb, u32* entry, PrimArena& arena);
namespace PrimBlend {
inline constexpr u32 Half = 0, Add = 1, Subtract = 2, AddQuarter = 3;
}
void Prim_AddTranslucentRect(const ScreenRect& rect, u32 rgb, u32 blendMode, u32* entry, PrimArena& arena);
void Prim_AddLineF2(i32 x0, i32 y0, i32 x1, i32 y1, u32 rgb, u32* entry, PrimArena& arena);
void Prim_AddQuadG4(const u32 (&xy)[4], const u32 (&rgb)[4], u32* entry, PrimArena& arena);
struct ScreenPoint {
    i16 x, y;
};
void Prim_AddRectOutline(const ScreenRect& rect, u32 rgb, u32* entry, PrimArena& arena);
void Prim_AddGouraudRect(const ScreenRect& rect, const u32 (&rgb)[4], u32* entry, PrimArena& arena);                     // reading order
void Prim_AddWedgeG4(ScreenPoint tip, ScreenPoint p, ScreenPoint q, const u32 (&rgb)[3], u32* entry, PrimArena& arena);  // from the tip to the line p-q
// From top to bottom. A stop is a colour below a place in percent of the height; the last one lies at 100.
void Prim_AddGradientBar(const ScreenRect& rect, const u32* stops, u32* entry, PrimArena& arena);

// Icons, scale 4096 = 1.0; blend: 0 opaque, else the blend mode + 1. Wide pictures squeeze them: about their centre, or towards an anchor.
inline constexpr i32 AboutCentre = -1;
void Prim_AddIconFT4(const IconEntry* icon, i32 x, i32 y, PrimArena& arena, u32* entry, u32 blend, i32 scale, i32 anchor = AboutCentre);
struct IconColours {
    u32 corner[4];  // reading order
};
void Prim_AddIconGT4(const IconEntry* icon, i32 x, i32 y, PrimArena& arena, u32* entry, const IconColours& colours, u32 blend, i32 scale);
// About its centre, turned by an angle of 4096 to the full turn.
void Prim_AddIconGT4Alt(const IconEntry* icon, i32 x, i32 y, PrimArena& arena, u32* entry, const IconColours& colours, u32 blend, i32 scale, u32 angle);
void Prim_AddRotatedSprite(const IconEntry* icon, i32 x, i32 y, PrimArena& arena, u32* entry, u32 blend, i32 scale, u32 quarterTurns);
void Prim_AddIconSprite(const IconEntry* icon, const ScreenRect& rect, u32 rgb, u32* entry, PrimArena& arena);  // stretched to the rectangle
