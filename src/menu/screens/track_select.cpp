/*
 * Runs the screen on which a track or arena and the laps are chosen, and carries the choice into
 * the game. TrackSelect_Enter fills the state in the menu block and opens the menu with `frame` as
 * its callback. While the screen is open, `frame` sends the buttons to the lap choice, the browser
 * of installed tracks or the list, in that order. Choosing or going back only starts the slide
 * out; when the slide has ended, `leave` stores the choice and opens what comes next.
 */
#include "menu/screens/track_select.h"

#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/level.h"
#include "core/ids/pad.h"
#include "core/ids/progress.h"
#include "core/ids/sound.h"
#include "core/ids/text.h"
#include "game/draw/icon_pieces.h"
#include "game/draw/movie_preview.h"
#include "game/engine/cards/progress.h"
#include "game/engine/game_globals.h"
#include "game/engine/game_mode.h"
#include "game/engine/loading/track_films.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"
#include "game/engine/race_time.h"
#include "game/engine/sound/sound.h"
#include "game/engine/text/game_text.h"
#include "game/world/race/track_list.h"
#include "menu/game_menu.h"
#include "menu/menu_block.h"
#include "menu/menu_sound.h"
#include "menu/pages/ghost_list_screen.h"
#include "menu/pages/page_list.h"
#include "menu/screens/battle_setup.h"
#include "menu/screens/char_select.h"
#include "menu/screens/main_menu.h"
#include "menu/screens/screen_slide.h"
#include "menu/screens/track_browser.h"
#include "menu/screens/track_rows.h"
#include "states/ghost_catalogue.h"
#include "states/records.h"
#include "states/viewer.h"

#include <algorithm>
#include <cstdio>
#include <utility>

using namespace ids;

namespace {
constexpr i32 LapRows = 9, UsualLaps = 3;

TrackSelectState& state() { return Menu_Block().screens.trackSelect; }
bool isBattle() { return Game().gameMode & GameMode::Battle; }
i32 rowCount() { return isBattle() ? BattleArenas : RaceTracks; }
const TrackRow& trackAt(i32 row) { return isBattle() ? TrackList_Arena(row) : TrackList_Row(row); }
bool isOpen(i32 row) { return Unlocks_TestCondition(trackAt(row).condition); }
// In the viewer a track can be chosen only if at least one ghost is recorded for it.
bool canBeWatched(i32 row) { return !g_viewer.active || GhostCatalogue_CountRecorded(trackAt(row).level) > 0; }
bool hasLaps() { return !(Game().gameMode & (GameMode::Battle | GameMode::TimeTrial)) && !(Game().gameMode2 & GameMode2::CheatOneLapRace); }

// Arenas and race tracks have separate remembered rows. The reference is also written through, in
// `leave`.
i16& lastRow() { return isBattle() ? Menu_Choice().arena : Menu_Choice().track; }

void moveTo(i32 step) {
    TrackSelectState& s = state();
    const i32 before = s.row;
    // Skips closed rows and wraps at both ends: with 10 rows, a step of -1 from row 0 gives (0 - 1
    // + 10) % 10 = 9. Coming back to the starting row ends the loop, so it stops even if no other
    // row is open.
    do s.row = (s.row + step + rowCount()) % rowCount();
    while (!isOpen(s.row) && s.row != before);
    // Scrolls just far enough to show the cursor: with 9 visible rows, row 12 moves `first` from 2
    // to 4, and a wrap to row 0 brings it to 0.
    s.first = std::clamp(s.first, s.row - VisibleTracks + 1, s.row);
    Menu_Play(Sound::MenuMove);
}

void steerTracks(u32 tapped) {
    TrackSelectState& s = state();
    if (tapped & (PadBit::Up | PadBit::Down)) return moveTo(tapped & PadBit::Up ? -1 : 1);
    if (tapped & PadBit::MenuConfirm) {
        if (!canBeWatched(s.row)) return Menu_Play(Sound::MenuRefuse);
        Menu_Play(Sound::MenuChoose);
        // With laps to choose, the first press only moves on to them, and the second one, in
        // steerLaps, leaves the screen.
        if (hasLaps())
            s.choosesLaps = 1;
        else
            Slide_Leave(s.slide, true);
    } else if (tapped & PadBit::MenuBack) {
        Menu_Play(Sound::MenuBack);
        Slide_Leave(s.slide, false);
    }
}

void steerLaps(u32 tapped) {
    TrackSelectState& s = state();
    if (tapped & (PadBit::Left | PadBit::Right | PadBit::Up | PadBit::Down)) {
        // Unlike the list, the laps don't wrap: at row 8, which is 9 laps, Right changes nothing
        // and makes no sound.
        const i32 row = std::clamp(s.lapsRow + (tapped & (PadBit::Right | PadBit::Up) ? 1 : -1), 0, LapRows - 1);
        if (row != s.lapsRow) Menu_Play(Sound::MenuMove);
        s.lapsRow = row;
    } else if (tapped & PadBit::MenuConfirm) {
        Menu_Play(Sound::MenuChoose);
        Slide_Leave(s.slide, true);
    } else if (tapped & PadBit::MenuBack) {
        Menu_Play(Sound::MenuBack);
        // Goes back to the list of tracks; the screen stays open.
        s.choosesLaps = 0;
    }
}

std::string nameOf(const TrackRow& track) {
    if (Unlocks_TestCondition(track.condition)) return Text_LookupString(levelTitle(track.level));
    // The distance from the first track condition is the number of the cup that opens the track:
    // Tracks0 + 2 names the cup at ArcadeCup0 + 2. A condition outside the range of cups is shown
    // as plain "LOCKED".
    const i32 cup = track.condition - UnlockBit::Tracks0;
    return cup >= 0 && cup < ArcadeCups ? std::string("WIN THE ") + Text_LookupString(Text::ArcadeCup0 + cup) : "LOCKED";
}

void drawList(i32 offset) {
    constexpr i32 WithoutPanel = 98;  // arenas have no panel, so their list is in the middle
    const i32 first = state().first;
    std::vector<TrackRowText> rows;
    for (i32 row = first; row < std::min(first + VisibleTracks, rowCount()); ++row) {
        // A row is also dimmed if it is open but has no ghost for the viewer; steerTracks refuses
        // such a row.
        rows.push_back({nameOf(trackAt(row)), row == state().row, isOpen(row) && canBeWatched(row)});
    }
    TrackRows_Draw(rows, first, rowCount(), offset + (isBattle() ? WithoutPanel : 0));
}

// Shows a short film of the track when the cursor has stayed on the track's row for a moment.
void drawFilm(i32 offset) {
    constexpr i32 Wait = 12;
    // Static, so both values outlast a visit to the screen.
    static i32 shown = -1, since;
    const i32 row = state().row;
    if (std::exchange(shown, row) != row) since = 0;
    // `since` counts only while the screen is at rest, because the tests before it end the
    // condition early. With a wait of 12 the film starts in the 13th such frame on a row.
    const bool isTime = !offset && !isBattle() && ++since > Wait;
    const auto film = isTime ? TrackFilm_Of(trackAt(row).level) : std::nullopt;
    const MovieRow movie = {film.value_or(ArchiveEntry{-1, 0}), TrackFilmPictures, nullptr};
    MoviePreview_Draw({TrackPanel::Left + 2, TrackPanel::Top + 2, 176, 75}, movie, Game().drawBuffer->menuOtEntry, BoxStyle::NoShadow);
}

void drawBestTimes(i32 x, i32 y, bool isSmall) {
    const i32 level = trackAt(state().row).level;
    // Time trials have their own record table; other races show the normal times from the
    // progress.
    const RecordTable& records = Game_IsTimeTrialRace() ? Records_RetailTableForTrack(level) : Progress_Records().track[level].normal;
    const i32 font = isSmall ? Font::Small : Font::Big, step = isSmall ? 11 : 12, next = isSmall ? 24 : 38;
    const struct { i32 title, time; } Lines[] = {{Text::BestLap, records.bestLap.time}, {Text::BestTimes, records.time[0].time}};
    for (const auto& line : Lines) {
        Font_DrawString(Text_LookupString(line.title), x, y, Font::Small, TextColour::Orange | TextColour::AlignCentre);
        Font_DrawString(Time_FormatRaceTime(line.time), x, y + step, font, TextColour::LightBlue | TextColour::AlignCentre);
        y += next;
    }
}

void drawLaps(i32 x, i32 y) {
    char text[16];
    // The row counts from 0: row 0 prints "1 LAP" and row 2 prints "3 LAPS".
    std::snprintf(text, sizeof text, state().lapsRow ? "%d LAPS" : "%d LAP", state().lapsRow + 1);
    Font_DrawString(text, x, y, Font::Big, (state().choosesLaps ? TextColour::White : TextColour::Orange) | u32(TextColour::AlignCentre));
    if (state().choosesLaps) Menu_DrawArrowsAroundText(x, y, text);
}

void drawPanel(i32 offset) {
    const i32 middle = TrackPanel::Middle + offset;
    drawFilm(offset);
    const bool hasFilm = TrackFilm_Of(trackAt(state().row).level).has_value();  // before the film comes, its place stays free
    // With a film the times move below it in small type; without one they use the free space in
    // big type.
    drawBestTimes(middle, TrackPanel::Top + (hasFilm ? 82 : 14), hasFilm);
    if (hasLaps()) drawLaps(middle, TrackPanel::Top + (hasFilm ? 136 : 120));
    TrackPanel_Draw(offset);
}

void draw() {
    const i32 offset = Slide_Offset(state().slide);
    Font_DrawString(Text_LookupString(ClientText::SelectTrack), 256 + offset, 8, Font::Big, TextColour::AlignCentre);
    TrackBrowser_DrawHead(offset);
    // The browser draws its own list, panel and footer, so nothing below may be drawn over them.
    if (TrackBrowser_IsShown()) return TrackBrowser_Draw(offset);
    drawList(offset);
    if (!isBattle()) drawPanel(offset);
    if (!offset) PageList_DrawFooter(canBeWatched(state().row) ? "*: SELECT   ^: BACK" : "No recorded ghost yet   ^: BACK");
}

// Going back stores nothing, so the remembered row and laps change only when a choice is
// confirmed.
void leave(bool forward) {
    GameState& game = Game();
    if (!forward) return g_viewer.active ? MainMenu_AfterCharacters(false) : CharSelect_Enter();
    lastRow() = i16(state().row);
    if (hasLaps()) Menu_Choice().laps = TrackSelect_LapsOfRow(state().lapsRow);
    game.chosenLevel = trackAt(state().row).level;
    if (game.gameMode & GameMode::Battle) return BattleSetup_Enter();
    // A time trial overrides the cheat for one lap, so it keeps the usual 3 laps, just as hasLaps
    // gives it no choice of laps.
    const bool isOneLap = (game.gameMode2 & GameMode2::CheatOneLapRace) && !(game.gameMode & GameMode::TimeTrial);
    game.lapCount = isOneLap ? i8(1) : i8(hasLaps() ? TrackSelect_LapsOfRow(state().lapsRow) : UsualLaps);
    Globals().mainMenuScreen = MenuPage::TrackSelect;
    // If the ghost list opens, the race isn't started from here.
    if ((game.gameMode & GameMode::TimeTrial) && GhostListScreen_Open()) return;
    MainMenu_StartRace(game.chosenLevel);
}

void frame(GameMenu*) {
    TrackSelectState& s = state();
    // True once the slide out is over. The film has to end before the next screen takes over.
    if (Slide_Step(s.slide)) {
        MoviePreview_Leave();
        return leave(s.slide.forward);
    }
    const u32 tapped = Globals().playerTapped[0];
    if (Slide_IsOpen(s.slide)) {
        // The lap choice goes first, since Left and Right change the laps there but would turn the
        // page in the browser.
        if (s.choosesLaps)
            steerLaps(tapped);
        else if (!TrackBrowser_Steer(tapped))
            steerTracks(tapped);
    }
    GameMenu_ClearInput();
    draw();
}
}  // namespace

// Rows 0 to 8 stand for 1 to 9 laps; a row outside that range gives the usual 3.
i32 TrackSelect_LapsOfRow(i32 row) { return row >= 0 && row < LapRows ? row + 1 : UsualLaps; }

void TrackSelect_Enter() {
    TrackSelectState& s = state();
    s = {};
    // The remembered row may be closed now, for example under other progress, so it is tested
    // again.
    s.row = isOpen(lastRow()) ? lastRow() : 0;
    // Puts the cursor near the middle where the list allows it: with 18 rows, row 10 gives first =
    // 6 and row 17 gives 9. A list that fits as a whole starts at 0.
    s.first = std::clamp(s.row - VisibleTracks / 2, 0, std::max(rowCount() - VisibleTracks, 0));
    // A stored 0 means that no laps were chosen yet, so the choice starts at 3 laps, which is row
    // 2.
    s.lapsRow = (Menu_Choice().laps ? Menu_Choice().laps : UsualLaps) - 1;
    Slide_Begin(s.slide);
    TrackBrowser_Enter();
    MainMenu_OpenScreen(callback<frame>, "tracks");
}
