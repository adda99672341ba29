/*
 * Lays the arcade cups out in a two-column grid and starts the first race of the one chosen.
 * CupSelect_Enter resets the state and hands `frame` to the main menu; `frame` then steps the
 * slide, reads the first player's taps and draws. Confirm and back only start the slide out.
 * `leave` acts once Slide_Step reports its end, so the chosen cup and the slide's direction must
 * stay in the state until then.
 */
#include "menu/screens/cup_select.h"

#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "core/ids/progress.h"
#include "core/ids/sound.h"
#include "core/ids/text.h"
#include "game/draw/hud/hud_layout.h"
#include "game/draw/icon_pieces.h"
#include "game/engine/cards/progress.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/sound/sound.h"
#include "game/engine/text/game_text.h"
#include "game/world/race/track_list.h"
#include "menu/game_menu.h"
#include "menu/menu_block.h"
#include "menu/pages/page_list.h"
#include "menu/screens/char_select.h"
#include "menu/screens/main_menu.h"
#include "menu/screens/screen_slide.h"

#include <algorithm>
#include <iterator>

using namespace ids;

namespace {
constexpr i32 StepX = 200, StepY = 84, Columns = 2;

CupSelectState& state() { return Menu_Block().screens.cupSelect; }

// The cup number serves as two bits: bit 0 is the column, bit 1 the row. From cup 1, Down gives 1
// | 2 = 3; a second Down changes nothing, so the cursor doesn't wrap and no sound plays.
void steer(u32 tapped) {
    CupSelectState& s = state();
    const i32 before = s.cup;
    if (tapped & PadBit::Left) s.cup &= ~1;
    if (tapped & PadBit::Right) s.cup |= 1;
    if (tapped & PadBit::Up) s.cup &= ~2;
    if (tapped & PadBit::Down) s.cup |= 2;
    if (s.cup != before) Sound_PlayEffectDefault(Sound::MenuMove, SoundPlain);
    if (!(tapped & (PadBit::MenuConfirm | PadBit::MenuBack))) return;
    // If both are tapped in the same frame, confirm wins.
    const bool forward = tapped & PadBit::MenuConfirm;
    Sound_PlayEffectDefault(forward ? Sound::MenuChoose : Sound::MenuBack, SoundPlain);
    Slide_Leave(s.slide, forward);
}

// A star for each difficulty: gold if the cup was won on it, otherwise grey.
void drawStars(i32 cup, i32 x, i32 y) {
    constexpr i32 Difficulties = 3, Step = 18, Reach = 9;
    for (i32 i = 0; i < Difficulties; ++i) {
        // The bits lie in blocks of ArcadeCups, one block per difficulty: cup 2 on difficulty 1 is
        // bit ArcadeCups0 + ArcadeCups + 2.
        const bool won = WordBits_Has(Progress_Records().unlockBits, UnlockBit::ArcadeCups0 + ArcadeCups * i + cup);
        Menu_DrawStar(x + (i - Difficulties / 2) * Step, y + Reach, Reach, won);
    }
}

void drawCup(i32 cup, i32 offset) {
    constexpr i32 Left = 56, Top = 32, Width = 200, Height = 80;
    // Cup 3 has column 1 and row 1, so without a slide its box starts at x = 56 + 200 = 256 and y
    // = 32 + 84 = 116.
    const i32 x = Left + cup % Columns * StepX + offset, y = Top + cup / Columns * StepY, middle = x + Width / 2;
    const bool selected = cup == state().cup;
    Font_DrawString(Text_LookupString(Text::ArcadeCup0 + cup), middle, y + 6, Font::Credits,
                    (selected && Hud_Blinks(2) ? TextColour::White : TextColour::Orange) | u32(TextColour::AlignCentre));
    for (i32 race = 0; race < RacesOfCup; ++race) {
        char name[32];
        Font_TruncateToWidth(Text_LookupString(levelTitle(TrackList_CupLevel(cup, race))), name, sizeof name, Width, Font::Small);
        Font_DrawString(name, middle, y + 24 + 9 * race, Font::Small, TextColour::LightBlue | TextColour::AlignCentre);
    }
    drawStars(cup, middle, y + 59);
    u32* const ot = Game().drawBuffer->menuOtEntry;
    if (selected) Menu_DrawHighlight({i16(x + 3), i16(y + 2), Width - 6, 22}, 0, ot);
    Menu_DrawBox({i16(x), i16(y), Width, Height}, BoxStyle::NoShadow, ot);
}

void leave(bool forward) {
    if (!forward) return CharSelect_Enter();
    GameState& game = Game();
    game.cupId = state().cup;
    // The race index and the points are reset here, so nothing of an earlier cup counts in the new
    // one.
    game.cupRaceIndex = 0;
    game.lapCount = 3;
    std::fill(std::begin(game.cupPoints), std::end(game.cupPoints), 0);
    Globals().mainMenuScreen = MenuPage::TrackSelect;
    MainMenu_StartRace(TrackList_CupLevel(game.cupId, 0));
}

void frame(GameMenu*) {
    CupSelectState& s = state();
    // `leave` has opened another screen or started the race by now, so this frame draws nothing
    // more.
    if (Slide_Step(s.slide)) return leave(s.slide.forward);
    if (Slide_IsOpen(s.slide)) steer(Globals().playerTapped[0]);
    GameMenu_ClearInput();
    const i32 offset = Slide_Offset(s.slide);
    Font_DrawString(Text_LookupString(ClientText::CupRace), 256 + offset, 10, Font::Big, TextColour::AlignCentre);
    for (i32 cup = 0; cup < ArcadeCups; ++cup) drawCup(cup, offset);
    // The footer doesn't move with the slide, so it waits until the offset is 0.
    if (!offset) PageList_DrawFooter("*: SELECT   ^: BACK");
}
}  // namespace

void CupSelect_Enter() {
    CupSelectState& s = state();
    s = {};
    // The cup of the last choice is preselected. The clamp keeps the index in the grid: a cupId of
    // -1 becomes 0.
    s.cup = std::clamp(Game().cupId, 0, ArcadeCups - 1);
    Slide_Begin(s.slide);
    MainMenu_OpenScreen(callback<frame>, "cups");
}
