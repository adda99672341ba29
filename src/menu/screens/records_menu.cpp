/*
 * Shows the best times of one track at a time, from a table picked by two switches: relic race or
 * time trial, and speed class. A frame advances the slide, takes buttons only while the screen is
 * at rest, and draws everything shifted by the slide's offset. Leaving just starts the slide out;
 * the main menu takes over when that has finished. The state lives in the shared menu block and is
 * reset on entry.
 */
#include "menu/screens/records_menu.h"

#include "core/ids/character.h"
#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "core/ids/sound.h"
#include "core/ids/text.h"
#include "core/settings.h"
#include "game/draw/icon_pieces.h"
#include "game/engine/cards/progress.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/picture/portrait.h"
#include "game/engine/race_time.h"
#include "game/engine/sound/sound.h"
#include "game/engine/text/game_text.h"
#include "game/world/race/track_list.h"
#include "menu/game_menu.h"
#include "menu/menu_block.h"
#include "menu/screens/main_menu.h"
#include "menu/screens/screen_slide.h"
#include "menu/text/ui_text.h"
#include "states/records.h"

#include <string>

using namespace ids;

namespace {
RecordsMenuState& state() { return Menu_Block().screens.records; }

// Steps at least once and then on past locked tracks, wrapping at both ends. If just one track is
// open it comes back to that one; with none open the loop wouldn't end, so at least one condition
// must hold.
void moveTo(i32 step) {
    RecordsMenuState& s = state();
    do s.track = (s.track + step + RaceTracks) % RaceTracks;
    while (!Unlocks_TestCondition(TrackList_Row(s.track).condition));
    Sound_PlayEffectDefault(Sound::MenuMove, SoundPlain);
}

void steer(u32 tapped) {
    RecordsMenuState& s = state();
    // A sideways press ends the handling for this frame, and left wins if both are pressed.
    if (tapped & (PadBit::Left | PadBit::Right)) return moveTo(tapped & PadBit::Left ? -1 : 1);
    // Each switch has two values, so up and down do the same. The page buttons win if pressed
    // together with them.
    if (tapped & (PadBit::Up | PadBit::Down | PadBit::MenuPage)) {
        (tapped & PadBit::MenuPage ? s.speedClass : s.relic) ^= 1;
        Sound_PlayEffectDefault(Sound::MenuMove, SoundPlain);
    }
    if (!(tapped & (PadBit::MenuBack | PadBit::MenuConfirm))) return;
    Sound_PlayEffectDefault(Sound::MenuBack, SoundPlain);
    // The screen stays active while it slides out; frame() notices the end.
    Slide_Leave(s.slide, false);
}

void drawEntry(const RecordEntry& entry, const char* rank, i32 x, i32 y) {
    // 4096 is full size, so the face is drawn at 1792, or 7/16 of it.
    constexpr i32 SmallFace = 4096 * 7 / 16;
    Portrait_Draw(entry.character, x + 15, y - 1, SmallFace);
    Font_DrawString(rank, x, y + 3, Font::Small, TextColour::White);
    Font_DrawString(entry.name, x + 42, y + 3, Font::Small, TextColour::Orange);
    Font_DrawString(Time_FormatRaceTime(entry.time), x + 352, y, Font::Big, TextColour::LightBlue | TextColour::AlignRight);
}

// Three marks, gold for what the player has beaten on the track: the target time and the two ghosts.
void drawLadder(u32 steps, i32 x, i32 y) {
    // Bit i of `steps` turns star i gold: 5, binary 101, gives gold, plain, gold. Their centres
    // lie 7, 23 and 39 right of `x`.
    constexpr i32 Count = 3, Step = 16, Reach = 7;
    for (i32 i = 0; i < Count; ++i) Menu_DrawStar(x + i * Step + Reach, y + Reach, Reach, steps >> i & 1);
}

// The relic switch is tested first: relic races have one table per track for both speed classes.
const RecordTable& tableOf(const RecordsMenuState& s, i32 level) {
    const TrackRecords& records = Progress_Records().track[level];
    if (s.relic) return records.relic;
    return s.speedClass ? Records_RetailTableForTrack(level) : records.normal;
}

void draw(i32 offset) {
    const RecordsMenuState& s = state();
    // `left` and `middle` carry the offset; anything placed without them has to add it itself, or
    // it would stand still during the slide.
    const i32 level = TrackList_Row(s.track).level, left = 74 + offset, middle = 256 + offset;
    const RecordTable& table = tableOf(s, level);
    const char* const title = Text_LookupString(levelTitle(level));
    Font_DrawString(title, middle, 10, Font::Big, TextColour::AlignCentre);
    Menu_DrawArrowPair(20 + offset, 490 + offset, 18);
    Font_DrawString(Text_LookupString(s.relic ? Text::RelicRace : Text::MainTimeTrial), middle, 32, Font::Small, TextColour::White | TextColour::AlignCentre);
    // Names the class that the buttons switch to; the class being shown stands at the top right.
    const std::string other = std::string("L1 R1: ") + Text_LookupString(s.speedClass ? ClientText::Classic : ClientText::Cc200) + "   ^: BACK";
    Font_DrawString(UiText_MapPadGlyphs(other).c_str(), middle, 204, Font::Small, TextColour::White | TextColour::AlignCentre);
    Font_DrawString(Text_LookupString(s.speedClass ? ClientText::Cc200 : ClientText::Classic), 482 + offset, 32, Font::Small,
                    TextColour::Orange | TextColour::AlignRight);
    if (!s.speedClass) drawLadder(Progress_Records().track[level].flags, left + 306, 45);

    Font_DrawString(Text_LookupString(Text::BestLap), left, 50, Font::Small, TextColour::White);
    drawEntry(table.bestLap, "", left, 62);
    Font_DrawString(Text_LookupString(Text::BestTimes), left, 88, Font::Small, TextColour::White);
    for (i32 i = 0; i < 5; ++i) {
        // Makes the strings "1" to "5"; a single digit is all this has room for.
        const char rank[] = {char('1' + i), 0};
        drawEntry(table.time[i], rank, left, 102 + 19 * i);
    }
    u32* const ot = Game().drawBuffer->menuOtEntry;
    Menu_DrawBox({i16(left - 14), 44, 380, 38}, BoxStyle::NoShadow, ot);
    Menu_DrawBox({i16(left - 14), 84, 380, 116}, BoxStyle::NoShadow, ot);
}

void frame(GameMenu*) {
    RecordsMenuState& s = state();
    // Returns without drawing, as the screen is already out of view and the next one has been
    // asked for.
    if (Slide_Step(s.slide)) return MainMenu_AfterCharacters(false);
    // Ignores buttons during the slide, so a second press can't restart the way out.
    if (Slide_IsOpen(s.slide)) steer(Globals().playerTapped[0]);
    GameMenu_ClearInput();
    draw(Slide_Offset(s.slide));
}
}  // namespace

void RecordsMenu_Enter() {
    RecordsMenuState& s = state();
    s = {};
    // Starts with the class from the settings; switching it on this screen doesn't change the
    // settings.
    s.speedClass = g_settings.speedClass == 1;
    Slide_Begin(s.slide);
    MainMenu_OpenScreen(callback<frame>, "records");
}
