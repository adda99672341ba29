/*
 * Builds menu boxes, highlights, scroll bars and panels from plain rectangles in the current draw
 * buffer's arena. Menu_DrawBox adds border, fill and shadow as areas that don't overlap, because
 * blended rectangles would show a double effect where they met. Styles are bit sets whose No...
 * flags leave parts out. Menu_DrawBox and Menu_DrawScreenPanel also hand their rectangle to
 * TextEdges_CheckBox, while Font_DrawString notes the extents of texts.
 */
#include "game/engine/picture/menu_box.h"

#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/text_edges.h"

#include <algorithm>

using namespace ids;

namespace {
PrimArena& arena() { return Game().drawBuffer->primitives; }

ScreenRect rectOf(i32 x, i32 y, i32 width, i32 height) { return {i16(x), i16(y), i16(width), i16(height)}; }

void drawShadow(const ScreenRect& r, u16 style, u32* entry) {
    // The two strips meet without overlapping, or the corner would be darkened twice. For a 100 by
    // 50 box at 0, 0 with the full shadow, the right strip covers x 100 to 112 and y 6 to 56, the
    // lower one x 12 to 100 and y 50 to 56.
    const i32 depth = style & BoxStyle::ShortShadow ? 2 : 6, breadth = style & BoxStyle::NarrowShadow ? 4 : 12;
    Prim_AddTranslucentRect(rectOf(r.x + r.width, r.y + depth, breadth, r.height), BoxColour::Black, PrimBlend::Half, entry, arena());
    Prim_AddTranslucentRect(rectOf(r.x + breadth, r.y + r.height, r.width - breadth, depth), BoxColour::Black, PrimBlend::Half, entry, arena());
}

void fill(const ScreenRect& r, u16 style, u32* entry) {
    // Opaque takes precedence if Darken is set too.
    if (style & BoxStyle::Opaque)
        Prim_AddRectF4(r, BoxColour::Black, entry, arena());
    else if (style & BoxStyle::Darken)
        Prim_AddTranslucentRect(r, BoxColour::Grey, PrimBlend::Subtract, entry, arena());
    else
        Prim_AddTranslucentRect(r, BoxColour::Black, PrimBlend::Half, entry, arena());
}
}  // namespace

void Menu_DrawBoxBorder(const ScreenRect& r, i16 tx, i16 ty, u32 rgb, u16 style, u32* entry) {
    // The side strips leave out the height of the top and bottom ones, so an added colour isn't
    // added twice in the corners.
    const ScreenRect strips[] = {rectOf(r.x, r.y, r.width, ty), rectOf(r.x, r.y + r.height - ty, r.width, ty), rectOf(r.x, r.y + ty, tx, r.height - 2 * ty),
                                 rectOf(r.x + r.width - tx, r.y + ty, tx, r.height - 2 * ty)};
    for (const ScreenRect& strip : strips)
        if (style & BoxStyle::AddBorder)
            Prim_AddTranslucentRect(strip, rgb, PrimBlend::Add, entry, arena());
        else
            Prim_AddRectF4(strip, rgb, entry, arena());
}

void Menu_DrawBox(const ScreenRect& rect, u16 style, u32* entry) {
    TextEdges_CheckBox(rect);
    ScreenRect inner = rect;
    if (!(style & BoxStyle::NoBorder)) {
        constexpr i16 Side = 3, Edge = 2;
        const u32 rgb = style & BoxStyle::Alternate ? BoxColour::BorderAlternate : BoxColour::Border;
        Menu_DrawBoxBorder(rect, Side, Edge, rgb, style | BoxStyle::AddBorder, entry);
        // The fill stays inside the border and doesn't tint it: a 100 by 50 box leaves 94 by 46.
        // The shadow below still uses the outer rectangle.
        inner = rectOf(rect.x + Side, rect.y + Edge, rect.width - 2 * Side, rect.height - 2 * Edge);
    }
    if (!(style & BoxStyle::NoFill)) fill(inner, style, entry);
    if (!(style & BoxStyle::NoShadow)) drawShadow(rect, style, entry);
}

void Menu_DrawHighlight(const ScreenRect& rect, u16 style, u32* entry) {
    Prim_AddTranslucentRect(rect, style & BoxStyle::Alternate ? Globals().highlightB : Globals().highlightA, PrimBlend::Add, entry, arena());
}

void Menu_DrawScrollBar(i32 x, i32 y, i32 height, i32 total, i32 visible, i32 first, u32* entry) {
    constexpr i32 Width = 4, LeastThumb = 8;
    constexpr u32 White = 0xFFFFFF;
    // Nothing to scroll means no bar. This also keeps both divisors below above zero.
    if (visible <= 0 || height <= 0 || total <= visible) return;
    // For height 100 and 10 of 50 rows visible, the thumb is 20 high. With first at 20 it starts
    // at 20 * 80 / 40 = 40, and at the last position, 40, it starts at 80 and ends flush with the
    // bar. The minimum of 8 keeps it visible in long lists, and the limit to height keeps it
    // inside a very short bar.
    const i32 thumb = std::min(std::max(i32(i64(height) * visible / total), LeastThumb), height);
    const i32 offset = i32(i64(std::clamp(first, 0, total - visible)) * (height - thumb) / (total - visible));
    Prim_AddRectF4(rectOf(x, y + offset, Width, thumb), White, entry, arena());
    Menu_DrawHighlight(rectOf(x, y, Width, height), 0, entry);
}

void Menu_DrawTextBox(const char* text, i32 x, i32 y, i32 width, i32 font, u32 textFlags, u16 style) {
    // Box heights and text offsets by font number; the mask with 3 keeps the index inside both
    // tables.
    constexpr i32 Heights[] = {0, 25, 13, 19}, Offsets[] = {0, 5, 3, 2}, Margin = 12;
    if (!width) width = Font_MeasureAll(text, font) + Margin;
    Font_DrawString(text, x, y + Offsets[font & 3], font, textFlags);
    // Centred text has x at its middle, so the box moves left by half its width. Ten plain letters
    // in font 2 give 10 * 13 + 12 = 142, and the box starts at x - 71.
    const i32 left = textFlags & TextColour::AlignCentre ? x - width / 2 : x;
    Menu_DrawBox(rectOf(left, y, width, Heights[font & 3]), style, Game().drawBuffer->menuOtEntry);
}

void Menu_DrawScreenPanel(u32* entry) {
    constexpr ScreenRect Panel = {16, 4, 480, 206};
    TextEdges_CheckBox(Panel);
    Prim_AddTranslucentRect({32, 44, 448, 2}, BoxColour::Border, PrimBlend::Add, entry, arena());
    Menu_DrawBoxBorder(Panel, 3, 2, BoxColour::Border, BoxStyle::AddBorder, entry);
    // This is Panel without its border of 3 and 2: 16 + 3, 4 + 2, 480 - 6 and 206 - 4. It has to
    // change along with Panel.
    Prim_AddTranslucentRect({19, 6, 474, 202}, BoxColour::Black, PrimBlend::Half, entry, arena());
}
