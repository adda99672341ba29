// Writers of drawing packets for shapes and icons. Colours have red in the lowest byte; an `xy` has x in the low half and y in the high half.
#pragma once
#include "game/engine/formats/icon_format.h"
#include "game/engine/view/display_buffer.h"

// F: one colour, G: a colour for each corner, T: with a texture; 3 or 4: number of corners
namespace PolyCode {
inline constexpr u32 F3 = 0x20, F4 = 0x28, FT4 = 0x2C, G3 = 0x30, G4 = 0x38, GT4 = 0x3C;
}

u32 Prim_AddPolyF4(PrimArena& arena, u32* entry, u32 rgb, u32 xy0, u32 xy1, u32 xy2, u32 xy3);
u32 Prim_AddPolyG4(PrimArena& arena, u32* entry, u32 rgb0, u32 xy0, u32 rgb1, u32 xy1, u32 rgb2, u32 xy2, u32 rgb3, u32 xy3);
u32 Prim_AddPolyG3(PrimArena& arena, u32* entry, u32 rgb0, u32 xy0, u32 rgb1, u32 xy1, u32 rgb2, u32 xy2);
struct ScreenRect {
    i16 x, y, width, height;
};
u32 Prim_AddFill(PrimArena& arena, u32* entry, u32 rgb, const ScreenRect& rect);  // fills video memory, also outside the drawing area

// The functions above don't check the arena's space. The functions below write nothing once the arena is full.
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
void Prim_AddGouraudRect(const ScreenRect& rect, const u32 (&rgb)[4], u32* entry, PrimArena& arena);  // rgb: upper left, upper right, lower left, lower right
void Prim_AddWedgeG4(ScreenPoint tip, ScreenPoint p, ScreenPoint q, const u32 (&rgb)[3], u32* entry,
                     PrimArena& arena);  // a triangle; unused at present
// stops, from top to bottom: colour in the low 24 bits, position in the top byte, in per cent. The last stop is at 100. Unused at present.
void Prim_AddGradientBar(const ScreenRect& rect, const u32* stops, u32* entry, PrimArena& arena);

// scale: 4096 = 1.0; blend: 0 opaque, else 1 + a value of PrimBlend. In a wide picture most icons are narrowed around their centre, or towards `anchor`.
inline constexpr i32 AboutCentre = -1;
void Prim_AddIconFT4(const IconEntry* icon, i32 x, i32 y, PrimArena& arena, u32* entry, u32 blend, i32 scale, i32 anchor = AboutCentre);
struct IconColours {
    u32 corner[4];  // upper left, upper right, lower left, lower right
};
void Prim_AddIconGT4(const IconEntry* icon, i32 x, i32 y, PrimArena& arena, u32* entry, const IconColours& colours, u32 blend, i32 scale);
// x, y: centre of the icon; angle: 4096 is a full turn. Unused at present.
void Prim_AddIconGT4Alt(const IconEntry* icon, i32 x, i32 y, PrimArena& arena, u32* entry, const IconColours& colours, u32 blend, i32 scale, u32 angle);
// x, y: upper left corner of the turned icon. Unused at present.
void Prim_AddRotatedSprite(const IconEntry* icon, i32 x, i32 y, PrimArena& arena, u32* entry, u32 blend, i32 scale, u32 quarterTurns);
void Prim_AddIconSprite(const IconEntry* icon, const ScreenRect& rect, u32 rgb, u32* entry, PrimArena& arena);  // stretches the icon to the rectangle
