// Boxes, bars and frames of menus and panels.
#pragma once
#include "game/engine/picture/prims.h"

struct GameMenu;
struct GameState;

namespace BoxStyle {
// Alternate: a brighter border, and the second colour of the highlight
inline constexpr u16 Opaque = 0x1, NoBorder = 0x2, NoShadow = 0x4, NoFill = 0x8, Alternate = 0x10;
inline constexpr u16 AddBorder = 0x20;  // the border's colour is added to the picture behind
inline constexpr u16 ShortShadow = 0x40, NarrowShadow = 0x80, Darken = 0x100;
}  // namespace BoxStyle
namespace BoxColour {
constexpr u32 rgb(u32 r, u32 g, u32 b) { return r | g << 8 | b << 16; }
inline constexpr u32 Border = rgb(0, 80, 64), BorderAlternate = rgb(0, 160, 96), Black = 0, Grey = rgb(192, 192, 192);
}  // namespace BoxColour

// Within one `entry`, things that are drawn first lie in front, so draw a box after its contents.
void Menu_DrawBox(const ScreenRect& rect, u16 style, u32* entry);
void Menu_DrawBoxBorder(const ScreenRect& rect, i16 thicknessX, i16 thicknessY, u32 rgb, u16 style, u32* entry);
void Menu_DrawHighlight(const ScreenRect& rect, u16 style, u32* entry);
void Menu_DrawScrollBar(i32 x, i32 y, i32 height, i32 total, i32 visible, i32 first, u32* entry);
void Menu_DrawTextBox(const char* text, i32 x, i32 y, i32 width, i32 font, u32 textFlags, u16 style);  // width 0: the box fits the text
void Menu_DrawScreenPanel(u32* entry);
