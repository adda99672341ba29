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

#include <cstdio>
#include <utility>

using namespace ids;

namespace {
constexpr i32 FullSize = 4096;
constexpr u32 HalfTurn = 0x800;

PrimArena& arena() { return Game().drawBuffer->primitives; }
constexpr IconColours grey(u32 shade) { return {{shade * 0x010101, shade * 0x010101, shade * 0x010101, shade * 0x010101}}; }

u32 blinking() { return Globals().frameCounter & frames(4) ? TextColour::Orange : TextColour::Red; }

void drawArrow(i32 x, i32 y, u32 angle, u32 colour, u32* entry) {
    Prim_AddIconGT4Alt(Game().iconTable[Icon::SelectArrow], x, y, arena(), entry, Font_Colours(colour), 0, FullSize, angle);
}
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
    if (!std::exchange(s_told[character], true)) NativeLog_Print("[VEK] No portrait of %s\n", Character_DisplayName(character));
}

void Menu_DrawLeftArrow(i32 x, i32 y) { drawArrow(x, y, HalfTurn, blinking(), Game().textOtEntry); }
void Menu_DrawRightArrow(i32 x, i32 y) { drawArrow(x, y, 0, blinking(), Game().textOtEntry); }

void Menu_DrawArrowPair(i32 leftX, i32 rightX, i32 y) {
    Menu_DrawLeftArrow(leftX, y);
    Menu_DrawRightArrow(rightX, y);
}

void Menu_DrawArrowsAroundText(i32 x, i32 y, const char* text) {
    const i32 half = Font_MeasureAll(text, Font::Big) / 2;
    Menu_DrawArrowPair(x - half - 20, x + half + 18, y + 7);
}
