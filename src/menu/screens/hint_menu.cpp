/*
 * Lists the hints already heard and replays the chosen one with voice, text and mask.
 * HintMenu_Open resets the state and keeps the callback for leaving; HintMenu_Update then shows
 * either the list or, while `playing` is set, the hint. `play` creates the mask and `stop`
 * releases it, so each successful `play` needs its `stop` before the list can return.
 */
#include "menu/screens/hint_menu.h"

#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/object.h"
#include "core/ids/pad.h"
#include "core/ids/progress.h"
#include "core/ids/sound.h"
#include "core/ids/text.h"
#include "game/draw/pause_icons.h"
#include "game/engine/cards/progress.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/picture/wrapped_text.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/xa.h"
#include "game/engine/text/game_text.h"
#include "game/engine/thread.h"
#include "game/engine/transform.h"
#include "game/world/kart/custom_racers.h"
#include "game/world/scene/mask_hint.h"
#include "menu/game_menu.h"
#include "menu/menu_block.h"
#include "menu/screens/main_menu.h"

#include <algorithm>
#include <vector>

using namespace ids;

namespace {
// The order of the rows in the list. A hint that is absent here, such as 0, is never listed, even
// if it was heard.
constexpr u8 Order[] = {1, 2, 3, 4, 5, 7, 18, 6, 14, 15, 16, 17, 22, 23, 24, 25, 26, 27, 28, 29};
constexpr i32 VisibleRows = 5, Middle = 256, TitleY = 44;
constexpr i16 BoxX = 60, BoxWidth = 392;

std::vector<i32> heardHints() {
    std::vector<i32> heard;
    std::copy_if(std::begin(Order), std::end(Order), std::back_inserter(heard), Hint_WasHeard);
    return heard;
}

// Titles and texts alternate from HintTitle0 on: hint 5 has its title at offset 10 and its text at
// offset 11.
const char* titleOf(i32 hint) { return Text_LookupString(Text::HintTitle0 + 2 * hint); }
const char* textOf(i32 hint) { return Text_LookupString(Text::HintTitle0 + 2 * hint + 1); }

// The position is relative to the view, not to the world, so it depends on the ViewRelative flag
// that `play` sets.
void HintMenu_PlaceMask(Instance& mask) {
    constexpr LVec3 Corner{-160, -10, 256};
    Matrix_FromAngles(mask.matrix, {0, 384, 0});
    mask.matrix.t = Corner;
}

void play(HintMenuState& s, i32 hint) {
    constexpr i32 LeastFrames = 30;
    constexpr i8 InFront = -100;
    // While a voice or another hint sequence is busy, nothing starts; the list stays, and the
    // player can confirm again.
    if (Globals().xaState || !HintSequence_IsIdle()) return;
    Thread* const mask = HintMask_Birth();
    // Checked before the voice starts, so no voice plays without a mask.
    if (!mask) return;
    Xa_PlayTrack(XaCategory::Extra, HintMask_Voice(hint));
    Instance& face = *mask->instance;
    face.flags |= InstanceFlag::ViewRelative;
    face.otBiasNear = InFront;
    // Only the first view shows the mask, through the HUD's view; the other players' views get
    // null.
    for (i32 i = 0; i < Game().playerCount; ++i) face.views()[i].view = i ? nullptr : &Game().hudView;
    HintMenu_PlaceMask(face);
    s.mask = &face;
    s.hint = hint;
    s.frames = frames(LeastFrames);
    s.playing = 1;
}

void stop(HintMenuState& s) {
    Xa_FadeOut();
    HintMask_Release(s.mask);
    Thread_RunTree(Game().threadBuckets[Bucket::HintMask].first);  // in a pause, the mask's thread doesn't run by itself
    // The instance belongs to the thread just released, so the pointer must not outlive it.
    s.mask = nullptr;
    s.playing = 0;
}

void showPlaying(HintMenuState& s, u32 buttons) {
    constexpr i32 TextX = 150, TextY = 63, TextWidth = 334, Below = 79;
    Thread_RunTree(Game().threadBuckets[Bucket::HintMask].first);
    if (s.frames > 0) --s.frames;
    // While the voice plays, a press counts only after the least number of frames; once the voice
    // has ended, it counts at once. Without a press the hint stays on the screen, even after the
    // voice has ended.
    if (buttons && (!Globals().xaState || !s.frames)) return stop(s);
    Font_DrawString(titleOf(s.hint), Middle, TitleY, Font::Big, TextColour::AlignCentre | TextColour::Orange);
    const i32 height = Font_DrawWrapped(textOf(s.hint), TextX, TextY, TextWidth, Font::Small, TextColour::White);
    Font_DrawString(Text_LookupString(Text::HintsExit), Middle, height + Below, Font::Big, TextColour::AlignCentre | TextColour::White);
    // The box grows with the wrapped text: at a text height of 40, the exit line is at y = 119,
    // and the box reaches from 38 to 38 + 99 = 137.
    Menu_DrawBox({TextX - 10, TitleY - 6, TextWidth + 20, i16(height + Below + 24 - TitleY)}, 0, Game().textOtEntry);
}

// The menu is closed before the callback runs, so the callback can open another one.
void leave(GameMenu* menu) {
    Sound_PlayEffectDefault(Sound::MenuBack, SoundPlain);
    GameMenu_Close(menu);
    Menu_Block().screens.whenLeft();
}

void choose(GameMenu* menu, HintMenuState& s, const std::vector<i32>& heard) {
    // The row after the last hint is the exit, so this test must come before the index. If no hint
    // was heard, it is the only row.
    if (s.row >= i32(heard.size())) return leave(menu);
    Sound_PlayEffectDefault(Sound::MenuChoose, SoundPlain);
    play(s, heard[std::size_t(s.row)]);
}

// Steps beyond either end are ignored without a sound; the list doesn't wrap.
void move(HintMenuState& s, i32 to, i32 last) {
    if (to < 0 || to > last) return;
    s.row = to;
    Sound_PlayEffectDefault(Sound::MenuMove, SoundPlain);
}

void drawList(const HintMenuState& s, const std::vector<i32>& heard) {
    constexpr i32 Top = 80, RowHeight = 16;
    const i32 rows = i32(heard.size()) + 1, shown = std::min(rows, VisibleRows);
    Font_DrawString(Text_LookupString(Driver_HasHelperMask(0) ? Text::HintsHelper : Text::HintsVillain), Middle, TitleY, Font::Big,
                    TextColour::AlignCentre | TextColour::Orange);
    for (i32 i = 0; i < shown; ++i) {
        const i32 row = s.first + i;
        const char* const text = row < rows - 1 ? titleOf(heard[std::size_t(row)]) : Text_LookupString(Text::HintsExit);
        Font_DrawString(text, Middle, Top + RowHeight * i, Font::Big, TextColour::AlignCentre | (row == s.row ? TextColour::White : TextColour::Orange));
    }
    u32* const entry = Game().textOtEntry;
    const bool scrolls = rows > shown;
    if (scrolls) Menu_DrawScrollBar(BoxX + BoxWidth - 14, Top, RowHeight * shown, rows, shown, s.first, entry);
    // Row minus first must be within the visible rows, which the clamp in HintMenu_Update ensures.
    // The bar is narrower when a scroll bar needs the right edge.
    Menu_DrawHighlight({BoxX + 4, i16(Top - 1 + RowHeight * (s.row - s.first)), i16(BoxWidth - (scrolls ? 24 : 8)), RowHeight}, 0, entry);
    Menu_DrawBox({BoxX, TitleY - 6, BoxWidth, i16(Top - TitleY + RowHeight * shown + 12)}, 0, entry);
}

void HintMenu_Update(GameMenu* menu) {
    HintMenuState& s = Menu_Block().screens.hints;
    const u32 buttons = Globals().tapped & PadBit::MenuAny;
    if (buttons) GameMenu_ClearInput();
    if (s.playing) return showPlaying(s, buttons);
    const std::vector<i32> heard = heardHints();
    const i32 last = i32(heard.size());
    s.row = std::clamp(s.row, 0, last);
    if (buttons & PadBit::Up) move(s, s.row - 1, last);
    if (buttons & PadBit::Down) move(s, s.row + 1, last);
    // Scrolls just far enough to keep the row visible: with row 6 and first 0, the lower bound is
    // 6 - 5 + 1 = 2, so rows 2 to 6 are shown.
    s.first = std::clamp(s.first, std::max(s.row - VisibleRows + 1, 0), s.row);
    if (buttons & PadBit::MenuConfirm) return choose(menu, s, heard);
    if (buttons & PadBit::MenuBack) return leave(menu);
    drawList(s, heard);
}
}  // namespace

void HintMenu_Open(ScreenLeft whenLeft) {
    Menu_Block().screens.whenLeft = whenLeft;
    Menu_Block().screens.hints = {};
    Pause_ReleaseIconsInHub();
    // This bit is set by opening the menu, whether or not a hint is then played.
    WordBits_Set(Progress_Adventure().rewardBits, RewardBit::Hint0);
    MainMenu_OpenScreen(callback<HintMenu_Update>, "hints");
}
