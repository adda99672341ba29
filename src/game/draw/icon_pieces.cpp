/*
 * Builds portraits, arrows and stars from primitives in the frame's buffer, linked to the ordering
 * table's entry for texts. They last for one frame, so callers draw them anew each time, and the
 * blinking comes from the global frame counter. Arrows and stars are scaled about their middle for
 * widescreen, which keeps them in place.
 */
#include "game/draw/icon_pieces.h"

#include "core/ids/character.h"
#include "core/ids/icon.h"
#include "core/log.h"
#include "game/draw/extra_pictures.h"
#include "game/engine/driver.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/text/game_text.h"
#include "psx/gpu/widescreen.h"

#include <cstdlib>
#include <utility>

using namespace ids;

namespace {
constexpr i32 FullSize = 4096;

PrimArena& arena() { return Game().drawBuffer->primitives; }
constexpr IconColours grey(u32 shade) { return {{shade * 0x010101, shade * 0x010101, shade * 0x010101, shade * 0x010101}}; }

// Tests one bit of the counter, so frames(4) has to be a power of two; at 4 the colour changes
// every 4 frames.
u32 blinking() { return Globals().frameCounter & frames(4) ? TextColour::Orange : TextColour::Red; }

// x, y: the arrow's middle; reach: from there to its tip, below 0 for an arrow to the left
void drawArrow(i32 x, i32 y, i32 reach, const IconColours& colours) {
    const i32 high = std::abs(reach) + 1, tip = Widescreen_ScaleAbout(x + reach, x), back = Widescreen_ScaleAbout(x - reach, x);
    const u32 middle = colours.corner[0], top = colours.corner[0], bottom = colours.corner[2];
    Prim_AddWedgeG4({i16(tip), i16(y)}, {i16(back), i16(y - high)}, {i16(back), i16(y + high)}, {middle, top, bottom}, Game().textOtEntry, arena());
}
void drawArrow(i32 x, i32 y, i32 reach) {
    constexpr i32 Edge = 2;
    drawArrow(x, y, reach, Font_Colours(blinking()));
    // The black edge is added after the coloured arrow and yet lies beneath it, since an ordering
    // table draws first what was linked last.
    drawArrow(x, y, reach > 0 ? reach + Edge : reach - Edge, {});
}
constexpr i32 ArrowReach = 5;
}  // namespace

void Portrait_DrawOrName(i32 character, i32 racer, i32 x, i32 y, bool dimmed, bool centred) {
    constexpr i32 Left = 16;
    constexpr u32 Dimmed = 96, Neutral = 128, Blend = 1;
    if (character < 0 || character >= CharacterCount) return;
    if (const IconEntry* const icon = Portrait_Of(character, racer)) {
        const i32 shift = centred ? (icon->layout.u1 - icon->layout.u0) / 2 : Left;
        return Prim_AddIconGT4(icon, x - shift, y, arena(), Game().textOtEntry, grey(dimmed ? Dimmed : Neutral), Blend, FullSize);
    }
    Font_DrawString(Character_DisplayName(character), centred ? x : x - Left, y, Font::Small, TextColour::AlignCentre);
    static bool s_told[CharacterCount];
    // Logs a missing portrait once for each character instead of in every frame.
    if (!std::exchange(s_told[character], true)) NativeLog_Print("[VEK] No portrait of %s\n", Character_DisplayName(character));
}

void Menu_DrawLeftArrow(i32 x, i32 y) { drawArrow(x, y, -ArrowReach); }
void Menu_DrawRightArrow(i32 x, i32 y) { drawArrow(x, y, ArrowReach); }

void Menu_DrawStar(i32 x, i32 y, i32 reach, bool isWon) {
    const IconColours& colours = Font_Colours(isWon ? TextColour::Gold : TextColour::Grey);
    const u32 bright = colours.corner[0], dark = colours.corner[2];
    const auto draw = [&](i32 wide, i32 high) {  // two of the star's four rays
        const i32 left = Widescreen_ScaleAbout(x - wide, x), right = Widescreen_ScaleAbout(x + wide, x);
        // The casts to u16 keep the sign of a negative x out of the half that holds y.
        const auto at = [](i32 pointX, i32 pointY) { return u32(u16(pointX)) | u32(u16(pointY)) << 16; };
        Prim_AddQuadG4({at(x, y - high), at(right, y), at(left, y), at(x, y + high)}, {bright, bright, dark, dark}, Game().textOtEntry, arena());
    };
    // Two thin diamonds cross to form the star: with reach 10, one extends 10 sideways and 4 up
    // and down, the other 4 and 10.
    draw(reach, reach * 2 / 5);
    draw(reach * 2 / 5, reach);
}

void Menu_DrawArrowPair(i32 leftX, i32 rightX, i32 y) {
    Menu_DrawLeftArrow(leftX, y);
    Menu_DrawRightArrow(rightX, y);
}

void Menu_DrawArrowsAroundText(i32 x, i32 y, const char* text) {
    const i32 half = Font_MeasureAll(text, Font::Big) / 2;
    Menu_DrawArrowPair(x - half - 20, x + half + 18, y + 7);
}
