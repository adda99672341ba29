/*
 * Draws the times that follow a finish, with boxes around them. The panel of a racer is animated:
 * each call of Hud_DrawTimesPanel advances the racer's `resultsFrames`, lets a tap push it
 * forward, and derives the positions of digit, place, times and box from it, so that these move
 * together. The table of best times and the box with the total time have no count of their own and
 * draw current values at the position they are given.
 */
#include "game/draw/hud/result_panels.h"

#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/level.h"
#include "core/ids/object.h"
#include "core/ids/pad.h"
#include "core/ids/text.h"
#include "game/asks/custom_tracks.h"
#include "game/asks/menus.h"
#include "game/draw/hud/counters.h"
#include "game/draw/hud/hud_block.h"
#include "game/draw/hud/hud_icons.h"
#include "game/draw/hud/hud_layout.h"
#include "game/draw/hud/race_clock.h"
#include "game/draw/hud/standings.h"
#include "game/engine/cards/progress.h"
#include "game/engine/driver.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/picture/portrait.h"
#include "game/engine/race_time.h"
#include "game/engine/text/game_text.h"

#include <algorithm>

using namespace ids;

namespace {
constexpr u32 Centred = TextColour::AlignCentre;
constexpr i32 TimeWidth = 148;

void drawBox(i32 x, i32 y, i32 width, i32 height) {
    Menu_DrawBox({i16(x), i16(y), i16(width), i16(height)}, BoxStyle::NoShadow, Game().drawBuffer->menuOtEntry);
}
i32 totalWidth() { return Font_MeasureAll(Text_LookupString(Game().gameMode & GameMode::Relic ? Text::YourTime : Text::Total), Font::Big); }

// `rank` counts from 0 and must stay below 9, since the number is a single character: rank 4 gives
// 5.
void drawRecord(const RecordEntry& record, i32 rank, i32 x, i32 y) {
    const GameState& game = Game();
    // newTimePlace counts from 1, so with 0 no row is marked as new.
    const bool isNew = rank + 1 == game.race.newTimePlace;
    const u32 own = u32(TextColour::Character0 + (record.character & 15));
    const char number[] = {char('1' + rank), 0};
    Font_DrawString(number, x - 50, y - 1, Font::Small, TextColour::White);
    Portrait_Draw(record.character, x - 82, y);
    Font_DrawString(record.name, x - 31, y, Font::Credits, isNew && Hud_Blinks(8) ? u32(TextColour::White) : own);
    Font_DrawString(Time_FormatRaceTime(record.time), x - 31, y + 17, Font::Small, isNew ? TextColour::White : TextColour::Orange);
    if (isNew) Menu_DrawBoxBorder({i16(x - 86), i16(y - 2), 172, 28}, 2, 1, Font_Colours(TextColour::White).corner[0], 0, game.textOtEntry);
}

// A table set in `currentRecords` goes before the level's own. Null for a level outside the array,
// which the caller has to check.
const RecordTable* tableOf(i32 mode) {
    GameGlobals& g = Globals();
    const i32 level = Game().levelId;
    if (g.currentRecords) return g.currentRecords;
    if (level < 0 || level >= i32(std::size(Progress_Records().track))) return nullptr;
    return mode ? &Progress_Records().track[level].relic : &Progress_Records().track[level].normal;
}
}  // namespace

void Hud_DrawBestTimesTable(i32 x, i32 y, i32 mode) {
    constexpr i32 Ranks = 5, RowHeight = 26;
    const RecordTable* const records = tableOf(mode);
    if (!records || (CustomTrack_LevelIdOrCustom() == ReportedLevelCustom && !Globals().currentRecords))
        return;  // for a custom track whose times aren't kept, `records` is the table of the level that the track replaces
    Font_DrawString(Text_LookupString(Text::BestTimes), x, y, Font::Big, Centred | TextColour::Orange);
    for (i32 rank = 0; rank < Ranks; ++rank) drawRecord(records->time[rank], rank, x, y + 17 + rank * RowHeight);
    const Driver* const racer = Game().drivers[0];
    const bool newLap = Game().race.newBestLap > 0 && Hud_Blinks(2);
    Font_DrawString(Text_LookupString(mode ? Text::YourTime : Text::BestLap), x, y + 149, Font::Big, Centred | TextColour::Orange);
    Font_DrawString(Time_FormatRaceTime(mode ? (racer ? Time_Counted(*racer) : 0) : records->bestLap.time), x, y + 166, Font::Small,
                    Centred | (newLap ? TextColour::White : TextColour::Orange));
    drawBox(x - 96, y - 4, 192, 180);
}

// Height and lift add up to 19 in every case, for example 74 - 55 and 63 - 44, so the box ends 19
// pixels below the total time whatever the number of laps.
TimesBox TimesPanel_Box(i32 laps) {
    if (laps <= 3) return {74, -55};
    if (laps == 4) return {55, -36};
    if (laps == 6) return {71, -52};
    return laps == 7 ? TimesBox{79, -60} : TimesBox{63, -44};
}

namespace {
constexpr i32 Entrance = 30, Stay = 300, ExitFrames = 16, SkipTo = 110;

struct PanelPlace {
    i32 time, box, place;  // x of the times, of the box around them without the space for the label, and of the racer's place
};
// Slides the panel in from the right, holds it until `stay`, then moves the times out to the right
// and the place to the left. Halfway through the entrance `left` is 100, so the times are at x
// 436.
PanelPlace placeAt(i32 frame, i32 stay) {
    constexpr PanelPlace Rest = {336, 330, 120}, Gone = {688, 682, -60};
    constexpr i32 Right = 22, Left = 12;  // pixels in 1/30 s
    const i32 entering = frames(Entrance), leaving = frame - stay;
    if (frame < entering) {
        const i32 left = 200 - 200 * frame / entering;
        return {Rest.time + left, Rest.box + left, Rest.place};
    }
    if (leaving <= 0) return Rest;
    // 16 steps of 22 pixels take the times from 336 to 688, their value in Gone, so they don't
    // jump here.
    if (leaving >= frames(ExitFrames)) return Gone;
    const i32 right = Right * leaving / frames(1), left = Left * leaving / frames(1);
    return {Rest.time + right, Rest.box + right, Rest.place - left};
}

// Lets a single player jump to a frame at which the entrance is over. From that frame on, a tap is
// left for other code to read.
void skipAhead(Driver& racer) {
    GameGlobals& g = Globals();
    const i32 to = frames(SkipTo);
    if (racer.resultsFrames >= to || Game().playerCount != 1 || !(g.playerTapped[0] & PadBit::MenuConfirm)) return;
    racer.resultsFrames = to;
    Hud_Block().panelFrames = std::max(Hud_Block().panelFrames, to);
    // Otherwise the same tap could also act on a menu that reads the input afterwards.
    GameMenu_ClearInput();
}

// Moves the large digit with the racer's rank beside the times.
void moveDigit(Driver& racer, i32 stay) {
    constexpr i32 X = 82, FirstY = 47, SecondY = 173, Scale = 7680, PlaceRow = 2, LeavingFrames = 15, Outside = -100;
    if (!racer.sizeIcon) return;
    const i32 player = racer.driverId, frame = racer.resultsFrames, entering = frames(Entrance);
    const CameraView& view = Game().viewRecords[player];
    IconRow at = HudIcon_Row(PlaceRow);
    at.x = i16(Hud_Slide(frame, entering, at.x, X - view.x));
    at.y = i16(Hud_Slide(frame, entering, at.y, (player ? SecondY : FirstY) - view.y));
    // Starts from the x that the entrance has just produced, so it must follow it. Until `stay`
    // the count is negative, and Hud_Slide then has to give the start value.
    at.x = i16(Hud_Slide(frame - stay, frames(LeavingFrames), at.x, Outside));
    at.scale = i16(Hud_Slide(frame, entering, at.scale, Scale));
    HudIcon_Place(*racer.sizeIcon, player, at);
    HudIcon_Show(*racer.sizeIcon, true);
}
}  // namespace

// Moves the place from its spot during the race to the panel. The exit needs no step here, because
// the `x` from placeAt contains it.
static void drawPlace(const Driver& racer, i32 x) {
    constexpr i32 FirstY = 9, SecondY = 137;
    const i32 players = Game().playerCount;
    const HudSpot from = Hud_Place(Game().viewRecords[racer.driverId], Hud_Layout(players).place), ending = Hud_PlaceEnding(players);
    const i32 frame = racer.resultsFrames, entering = frames(Entrance);
    Hud_DrawPlaceText(Hud_Slide(frame, entering, from.x + ending.x, x), Hud_Slide(frame, entering, from.y + ending.y, racer.driverId ? SecondY : FirstY),
                      racer);
}

void Hud_DrawTimesPanel(i32 number, i32 startFrame) {
    constexpr i32 FirstY = 62, SecondY = 195, OftenLaps = 7;
    GameState& game = Game();
    Driver* const racer = game.drivers[number];
    if (!racer) return;
    // Counted before anything is placed, so that all parts below use the same frame. A second call
    // in one frame would double the speed.
    ++racer->resultsFrames;
    skipAhead(*racer);
    const i32 stay = frames(Stay) - startFrame;
    const PanelPlace at = placeAt(racer->resultsFrames, stay);
    const i32 y = number ? SecondY : FirstY, width = totalWidth();
    const TimesBox box = TimesPanel_Box(game.lapCount);
    moveDigit(*racer, stay);
    drawPlace(*racer, at.place);
    Hud_DrawRaceTime(at.time, y, ClockFlag::Compact | ClockFlag::NoTarget, *racer);
    // A longer label moves the left edge alone; the right edge stays at at.box + 148, which is 478
    // at rest.
    i32 left = at.box - width, right = left + width + TimeWidth;
    if (game.lapCount > OftenLaps) left = std::min(left, at.box - Font_MeasureAll(Text_LookupString(Text::Lap), Font::Big) - Hud_TimeLabelWidth() - 6);
    drawBox(left, y + box.lift, right - left, box.height);
}

// `shift` centres label and time together on x: with a label of 60 it is 38, and the box reaches
// from x - 104 to x + 104. Without a racer, label and box are still drawn.
void Hud_DrawTotalTimeBox(i32 x, i32 y, u32 timeFlags) {
    const i32 width = totalWidth(), shift = (136 - width) / 2;
    Font_DrawString(Text_LookupString(Text::YourTime), x, y - 76, Font::Big, Centred | TextColour::Orange);
    if (const Driver* const racer = Game().drivers[0]) Hud_DrawRaceTime(x - shift, y, timeFlags, *racer);
    drawBox(x - shift - width - 6, y - 80, width + TimeWidth, 99);
}
