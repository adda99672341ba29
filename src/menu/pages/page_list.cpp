#include "menu/pages/page_list.h"

#include "core/ids/pad.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/sound/sound.h"
#include "menu/text/ui_text.h"

#include <algorithm>

using namespace ids;

static u32* entry() { return Game().drawBuffer->menuOtEntry; }

void PageList_Move(i32& row, i32 count, u32 tapped) {
    if (!(tapped & (PadBit::Up | PadBit::Down)) || count <= 0) return;
    row = (row + (tapped & PadBit::Up ? count - 1 : 1)) % count;
    Sound_PlayEffectDefault(Sound::MenuMove, SoundPlain);
}

i32 PageList_FirstVisible(i32 row, i32 count, i32 visibleRows) { return std::clamp(row - visibleRows / 2, 0, std::max(count - visibleRows, 0)); }

void PageList_DrawLabel(const char* label, i32 y, bool isChosen) {
    Font_DrawString(label, PageLine::Left, y, Font::Small, isChosen ? TextColour::White : TextColour::Orange, entry());
}

void PageList_DrawValue(const char* value, i32 y, u32 colour) {
    Font_DrawString(value, PageLine::Right, y, Font::Small, colour | TextColour::AlignRight, entry());
}

void PageList_DrawBar(i32 y, i32 height) { Menu_DrawHighlight({48, i16(y - 2), 436, i16(height)}, 0, entry()); }

void PageList_DrawFooter(const char* prompt) {
    constexpr i32 Line = 198;
    Font_DrawString(UiText_MapPadGlyphs(prompt).c_str(), PageLine::Middle, Line, Font::Small, TextColour::White | TextColour::AlignCentre, entry());
}
