/*
 * Turns buttons into cursor steps and draws the labels, bars and footers of the pages. Moving and
 * turning count the frames for which a direction is held, in counters that all pages share, so
 * each must be called once a frame. Footer texts are measured after their signs have become button
 * pictures, and are squeezed, broken or scrolled until they fit.
 */
#include "menu/pages/page_list.h"

#include "core/ids/game_mode.h"
#include "core/text_input.h"
#include "game/engine/controller.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/sound/sound.h"
#include "menu/text/ui_text.h"

#include <algorithm>

using namespace ids;

static u32* entry() { return Game().drawBuffer->menuOtEntry; }

bool PageList_IsForAll() { return Game().gameMode & GameMode::Paused; }

// A new press wins over held buttons. Otherwise all pads count in a pause or with one player, and
// else only the first pad.
static u32 heldWith(u32 tapped) {
    const ControllerBlock& controllers = Pad_Controllers();
    const bool isForAll = PageList_IsForAll() || Game().playerCount2 == 1;
    return tapped ? tapped : isForAll ? controllers.all.held : controllers.pads[0].held;
}

void PageList_Move(i32& row, i32 count, u32 tapped) {
    constexpr u32 UpAndDown = PadBit::Up | PadBit::Down;
    static i32 heldFor;
    const u32 held = heldWith(tapped) & UpAndDown;
    heldFor = tapped || !held ? 0 : heldFor + 1;
    // A held button first repeats after frames(12), then every frames(3).
    const bool goesOn = heldFor >= frames(12) && heldFor % frames(3) == 0;
    if (count <= 0 || !(goesOn || (tapped & UpAndDown))) return;
    const i32 next = row + (held & PadBit::Up ? -1 : 1);
    if (goesOn && (next < 0 || next >= count)) return;
    // Adding count keeps the sum from being negative: up from row 0 of 5 gives (-1 + 5) % 5 = 4.
    row = (next + count) % count;
    Sound_PlayEffectDefault(Sound::MenuMove, SoundPlain);
}

i32 PageList_Turn(u32 tapped) {
    static i32 heldFor;
    const u32 held = heldWith(tapped) & (PadBit::Left | PadBit::Right);
    heldFor = tapped || !held ? 0 : heldFor + 1;
    // The counter is 0 in the frame of the press, so the first turn comes at once, without the
    // longer wait of PageList_Move.
    if (!held || heldFor % frames(3)) return 0;
    return held & PadBit::Left ? -1 : 1;
}

void PageList_AnswerTyping(u32 tapped) {
    if (tapped & PageKey::Confirm) TextInput_SetResult(TextInputResult::Confirmed);
    if (tapped & PageKey::Back) TextInput_SetResult(TextInputResult::Cancelled);
}

// With 20 rows of which 8 are visible, row 10 gives 6, row 1 gives 0 and row 19 gives 12. The
// inner max keeps the upper bound at 0 for a list that fits whole.
i32 PageList_FirstVisible(i32 row, i32 count, i32 visibleRows) { return std::clamp(row - visibleRows / 2, 0, std::max(count - visibleRows, 0)); }

void PageList_DrawLabel(const char* label, i32 y, bool isChosen) {
    Font_DrawString(label, PageLine::Left, y, Font::Small, isChosen ? TextColour::White : TextColour::Orange, entry());
}

void PageList_DrawBar(i32 y, i32 height, bool isCentred) {
    constexpr i16 Left = PageLine::Left - 8, Width = 436;
    Menu_DrawHighlight({i16(isCentred ? PageLine::Middle - Width / 2 : Left), i16(y - 2), Width, i16(height)}, 0, entry());
}

static constexpr i32 FooterWidth = 472;
bool PageList_FooterFits(const std::string& prompt) { return Font_ShownWidth(UiText_MapPadGlyphs(prompt), Font::Small) <= FooterWidth; }

i32 PageList_DrawFooter(const std::string& prompt, bool mayBreak) {
    constexpr i32 Line = PageLine::Buttons, LineAbove = Line - 10, Width = FooterWidth;
    const auto draw = [](std::string_view text, i32 y) {
        // Logged, since a long text scrolls and hides some buttons at first.
        if (Font_ShownWidth(text, Font::Small) > Width) Font_NoteCut(text);
        UiText_DrawClipped(text, {PageLine::Middle, y, Width, Font::Small, TextColour::White | TextColour::AlignCentre, TextMode::Cycle, ScrollSlot::Footer},
                           entry());
    };
    std::string text = UiText_MapPadGlyphs(prompt);
    // Takes one space at a time from the first gap of three or more until the text fits. Gaps of
    // two remain, since the break below looks for them.
    for (std::size_t at; Font_ShownWidth(text, Font::Small) > Width && (at = text.find("   ")) != text.npos;) text.erase(at, 1);
    // Breaks at the last gap whose left part fits, so the upper line holds as much as possible. If
    // no gap will do, the text stays on one line and scrolls.
    std::size_t end = Font_ShownWidth(text, Font::Small) > Width && mayBreak ? text.rfind("  ") : text.npos;
    while (end != text.npos && Font_ShownWidth(std::string_view(text).substr(0, end), Font::Small) > Width) end = text.rfind("  ", end - 1);
    if (end == text.npos) {
        draw(text, Line);
        return Line;
    }
    draw(std::string_view(text).substr(0, end), LineAbove);
    // Skips the two spaces of the gap, which would shift the centred text.
    draw(std::string_view(text).substr(end + 2), Line);
    return LineAbove;
}
