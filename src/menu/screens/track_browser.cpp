/*
 * Adds pages of installed tracks to the track selection and starts offline races on them.
 * TrackBrowser_Steer runs once for each frame of input: it pumps the library, keeps the cursor on
 * its track, collects a finished check and then handles the buttons, or returns false to leave
 * them to the track selection. A chosen track is first checked in the background; check starts
 * that and watchCheck picks up the result in a later frame. All functions share the one Browser
 * `s`, whose page, rows and search text outlive a visit to the screen.
 */
#include "menu/screens/track_browser.h"

#include "ap/runtime/race_entry.h"
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/pad.h"
#include "core/ids/text.h"
#include "core/text_input.h"
#include "game/draw/icon_pieces.h"
#include "game/engine/game_globals.h"
#include "game/engine/game_mode.h"
#include "game/engine/picture/font.h"
#include "game/engine/text/game_text.h"
#include "menu/menu_sound.h"
#include "menu/pages/mod_picture.h"
#include "menu/pages/page_list.h"
#include "menu/screens/custom_selector.h"
#include "menu/screens/track_rows.h"
#include "menu/text/ui_text.h"
#include "psx/disc/assets.h"
#include "states/replay.h"
#include "states/viewer.h"
#include "tracks/registry/track_credits.h"
#include "tracks/runtime/track_library.h"
#include "tracks/store/custom_package.h"

#include <algorithm>

using namespace ids;

namespace {
struct Browser {
    u32 page = 0;                     // 0: the game's own list; higher numbers: installed tracks
    u32 library = 0;                  // last seen `TrackLibrary_Generation`
    std::vector<u32> rows;            // position of the cursor on each page
    std::string message;              // shown beside the list: that the chosen track is being checked, or why its race can't start
    i32 checkedFor = ModeKind::None;  // kind of the race for which a track is being checked; None: no check is awaited
    bool isTyping = false;
    char search[LongestTrackSearch + 1] = "";
} s;

TrackList& list() { return TrackLibrary_List(); }
u32 pageCount() { return 1 + TrackList_PageCount(list()); }
u32 sizeOfPage() { return s.page ? TrackList_PageSize(list(), s.page - 1) : 0; }
// Makes room for the current page and pulls its cursor back into the list: a remembered row 8 on a
// page that now has 3 tracks becomes 2, and on an empty page it becomes 0. The reference is valid
// only until `s.rows` is next resized or cleared.
u32& row() {
    s.rows.resize(std::max<std::size_t>(s.rows.size(), s.page + 1));
    u32& row = s.rows[s.page];
    row = std::min(row, std::max(sizeOfPage(), 1u) - 1);
    return row;
}
// Page 1 starts at position 0 of the filtered list, so row 4 of page 3 is position 2 *
// TracksOfPage + 4. Null on page 0, which has no installed tracks.
const TrackListEntry* chosen() { return s.page ? TrackList_VisibleEntryAt(list(), (s.page - 1) * TracksOfPage + row()) : nullptr; }

// Keeps the cursor on its track when a scan in the background has changed the list.
void followChosen() {
    const TrackListEntry* const selected = TrackList_SelectedEntry(list());
    // The exchange comes first in the condition, so a new generation is noted even on page 0 and
    // each change is handled once.
    if (std::exchange(s.library, TrackLibrary_Generation()) == TrackLibrary_Generation() || !s.page || !selected) return;
    // If the list gives another entry than the remembered one, the cursor stays where it is.
    if (selected->id != list().selectedId) return;
    // The reverse of the sum in chosen: position 2 * TracksOfPage + 4 gives page 3 and row 4.
    s.page = 1 + list().selectedPosition / TracksOfPage;
    s.rows.resize(std::max<std::size_t>(s.rows.size(), s.page + 1));
    s.rows[s.page] = list().selectedPosition % TracksOfPage;
}

bool hasRelicRaces() { return Game().playerCount2 == 1; }
// The condition for the whole browser: without a kind of single race, or while the viewer is
// active, the track selection works as if there were no pages.
bool hasPages() { return GameMode_SingleRaceKind() != ModeKind::None && !g_viewer.active; }

// An empty result means that the track can be raced. Each kind except Arcade is judged by whether
// the track is ready for laps.
std::string whyNot(const TrackListEntry& entry, i32 modeKind) {
    const PackagePresentation& track = entry.presentation;
    const bool laps = modeKind != ModeKind::Arcade;
    if (TrackList_EntryModeState(&entry, laps) == TrackUse::Ready) return "";
    if (!entry.installed) return "Not installed";
    // The `+` binds more tightly than `?:`, so the hint about Time Trial goes only with the
    // refusal of a race, and only if laps would work.
    return laps ? track.lapRefusal : track.raceRefusal + (track.lapReady ? ". Use Time Trial." : "");
}

// Refuses at once what is already known to fail; otherwise it starts the check in the background,
// and watchCheck begins the race when the result is there.
void check(i32 modeKind) {
    const TrackListEntry* const entry = chosen();
    if (!entry) return Menu_Play(Sound::MenuRefuse);
    // While one check is awaited, further presses are ignored. This test, like those below, counts
    // on ModeKind::None being 0.
    if (s.checkedFor) return;
    s.message = RaceEntry_IsBusy() ? "A room race is still loaded. Try again from the hub." : whyNot(*entry, modeKind);
    if (!s.message.empty()) return Menu_Play(Sound::MenuRefuse);
    const bool started = CustomOffline_StartPrepare(Assets_GetDir(), entry->id);
    s.message = started ? "Checking selected track..." : "Could not prepare this revision.";
    // Set only after a successful start, because watchCheck asks for a result as long as this is
    // set.
    if (started) s.checkedFor = modeKind;
    Menu_Play(started ? Sound::MenuChoose : Sound::MenuRefuse);
}

void watchCheck() {
    auto prepared = s.checkedFor ? CustomOffline_TakePrepared() : std::nullopt;
    if (!prepared) return;
    // Cleared before the start is tried, so that a result is used once and the player can choose
    // again after a failure.
    const i32 modeKind = std::exchange(s.checkedFor, ModeKind::None);
    s.message = prepared->message;
    if (prepared->package && CustomSelector_Start(std::move(prepared->package), modeKind, s.message)) return;
    // A failure that brought no text of its own still tells the player something.
    if (s.message.empty()) s.message = "Could not start this track.";
    Menu_Play(Sound::MenuRefuse);
}

// Drops the awaited result too, not just the flag, so that it can't turn up as the answer to a
// later check.
void forgetCheck() {
    if (std::exchange(s.checkedFor, ModeKind::None)) CustomOffline_Forget();
}

void beginTyping() {
    constexpr i32 X = 100, Y = 196, Width = 312, Height = 12;
    forgetCheck();  // otherwise the race could begin while the player types
    s.isTyping = true;
    s.message.clear();
    TextInput_Begin(s.search, sizeof s.search, X, Y, Width, Height, false);
}

// Typing writes straight into `s.search`; the list keeps the old filter until the text is
// committed, which makes it the source for undoing a cancelled search.
void watchTyping(u32 tapped) {
    PageList_AnswerTyping(tapped);
    const TextInputResult result = TextInput_Result();
    if (result == TextInputResult::None) return;
    TextInput_Stop();
    s.isTyping = false;
    // `copy` returns the number of characters copied, which is the place for the closing zero: for
    // the filter "ice" it returns 3. The limit leaves room for that zero when the text is at its
    // longest.
    if (result == TextInputResult::Cancelled) s.search[list().search.copy(s.search, sizeof s.search - 1)] = 0;
    // An unchanged filter, as after cancelling, keeps the page and the cursors.
    if (list().search == s.search) return;
    TrackList_SetFilter(list(), s.search, 0, true);
    s.page = 1;
    // The remembered rows belong to the old results and mean nothing in the new ones.
    s.rows.clear();
}

void turnPage(i32 by) {
    // The page count is added before the step so that the sum can't drop below 0: with 4 pages,
    // going left from page 0 gives (0 + 3) % 4 = 3, and right from page 3 gives (3 + 5) % 4 = 0.
    s.page = (s.page + u32(i32(pageCount()) + by)) % pageCount();
    s.message.clear();
    Menu_Play(Sound::MenuMove);
}

void moveRow(i32 by) {
    const u32 size = sizeOfPage();
    // With one track there is nowhere to go, and with none the remainder below would divide by 0.
    if (size < 2) return;
    row() = (row() + u32(i32(size) + by)) % size;
    Menu_Play(Sound::MenuMove);
}

void lookAnew() {
    s.message.clear();
    TrackLibrary_Pump(true);
    Menu_Play(Sound::MenuChoose);
}

// Two listed entries with the same title get their versions, as in "v2 Some Track"; a title that
// is unique stays plain.
std::string nameOf(const TrackListEntry& entry) {
    const auto isOther = [&](const TrackListEntry& other) { return other.listed && other.id != entry.id && other.title == entry.title; };
    const bool hasOther = std::ranges::any_of(list().entries, isOther);
    return Text_Foreign(hasOther ? "v" + entry.version + " " + entry.title : entry.title);  // the version is in front, since long titles are cut
}

std::string emptyPageText() {
    if (!TrackLibrary_IsLoaded()) return "Loading tracks...";
    return list().search.empty() ? "No tracks. Get them from MODS on the title screen." : UiText_MapPadGlyphs("No search matches. R2: Search again");
}

// The answer to the player's own choice goes before the state of the library, and the note about
// the room appears only when both are empty.
std::string shownMessage() {
    if (!s.message.empty()) return s.message;
    if (!TrackLibrary_Status().empty()) return TrackLibrary_Status();
    return ApSession_IsSlotConnected() ? "Room: no checks here, items wait" : "";
}

void drawFooter() {
    constexpr i32 Middle = 256, Line = 201;
    // The search text stays in the footer after typing as long as it isn't empty, in place of the
    // button hints; the underscore marks that typing is going on.
    const bool searches = s.isTyping || s.search[0];
    const std::string text = searches ? "Search: " + std::string(s.search) + (s.isTyping ? "_" : "")
                                      : UiText_MapPadGlyphs(hasRelicRaces() ? "[: Relic Race  R2 Search  ^: Back" : "R2 Search  ^: Back");
    UiText_DrawClipped(text, {Middle, Line, 480, Font::Small, TextColour::White | TextColour::AlignCentre});
}

void drawPicture(const TrackListEntry& entry, i32 offset) {
    constexpr i32 Full = 4096, Top = TrackPanel::Top + 8;
    constexpr IconColours Plain = {{0x808080, 0x808080, 0x808080, 0x808080}};
    GameState& game = Game();
    // Returns the height drawn, or 0 without an icon, so the caller can stack pieces.
    const auto draw = [&](const IconEntry* icon, i32 y) {
        if (!icon) return 0;
        const i32 width = icon->layout.u1 - icon->layout.u0, height = icon->layout.v2 - icon->layout.v0;
        Prim_AddIconGT4(icon, TrackPanel::Middle + offset - width / 2, y, game.drawBuffer->primitives, game.drawBuffer->menuOtEntry, Plain, 0, Full);
        return height;
    };
    if (const IconEntry* const picture = TrackPicture_Get(entry.id)) {
        draw(picture, Top);
        return;
    }
    const TrackMapIcons map = TrackMap_Get(entry.id);
    // The inner call runs first and draws the upper piece; its height puts the second piece
    // directly beneath. If the first is absent, the second moves up to the top.
    draw(map.second, Top + draw(map.first, Top));
}

void drawPanel(i32 offset) {
    constexpr i32 Width = TrackPanel::Width - 12, CreditLine = TrackPanel::Top + 124, MessageLine = TrackPanel::Top + 140;
    const i32 middle = TrackPanel::Middle + offset;
    if (const TrackListEntry* const entry = chosen()) {
        drawPicture(*entry, offset);
        UiText_DrawPlainText(TrackCredits_FormatForPackage(entry->presentation, entry->author), middle, CreditLine, Width, TextMode::Cycle);
    }
    UiText_DrawClipped(shownMessage(),
                       {middle, MessageLine, Width, Font::Small, TextColour::White | TextColour::AlignCentre, TextMode::Cycle, ScrollSlot::Line1});
    TrackPanel_Draw(offset);
}
}  // namespace

void TrackBrowser_Enter() {
    s.message.clear();
    s.isTyping = false;
    forgetCheck();
    if (!hasPages()) return;
    // The text of the last search is kept between visits, so the filter is set again to match what
    // the footer shows.
    TrackList_SetFilter(list(), s.search, 0, true);
    TrackLibrary_Pump(true);
}

bool TrackBrowser_IsShown() { return s.page && hasPages(); }

bool TrackBrowser_Steer(u32 tapped) {
    if (!hasPages()) return false;
    if (Replay_IsActive()) CustomPackage_AwaitJobs();  // a recorded run and its replay must get the results in the same frame
    // Noted before the pump, which may change the list; followChosen then finds the track again by
    // this id.
    if (const TrackListEntry* const entry = chosen()) list().selectedId = entry->id;
    TrackLibrary_Pump(false);
    followChosen();
    // Stands before the test of the load step because it can start the race that the test has to
    // notice.
    watchCheck();
    if (Globals().loadStep != LoadStep::None) return true;  // buttons do nothing while the chosen race is being loaded
    // The list may have shrunk since the last frame. Page 0 is counted as well, so there is a page
    // to fall back to.
    s.page = std::min(s.page, pageCount() - 1);
    if (s.isTyping) {
        watchTyping(tapped);
        return true;
    }
    if (tapped & PadBit::Triangle) {
        // The false below lets the track selection handle the button as its own way back, and a
        // check must not start a race after that.
        forgetCheck();
        return false;
    }
    const bool turns = tapped & (PadBit::Left | PadBit::Right);
    if (!turns && !s.page) {
        if (tapped & PadBit::MenuConfirm) forgetCheck();  // the installed track that is being checked must not start
        return false;
    }
    // One action a frame, and the first match wins: turning a page goes before moving the cursor,
    // and Right wins if Left is tapped too.
    if (turns)
        turnPage(tapped & PadBit::Right ? 1 : -1);
    else if (tapped & (PadBit::Up | PadBit::Down))
        moveRow(tapped & PadBit::Down ? 1 : -1);
    else if (tapped & (PadBit::MenuConfirm | PadBit::Start))
        check(GameMode_SingleRaceKind());
    else if ((tapped & PadBit::Square) && hasRelicRaces())
        check(ModeKind::RelicRace);
    else if (tapped & PadBit::Square)
        Menu_Play(Sound::MenuRefuse);
    else if (tapped & PadBit::R2)
        beginTyping();
    else if (tapped & PadBit::MenuStats)
        lookAnew();
    return true;
}

void TrackBrowser_DrawHead(i32 offset) {
    constexpr i32 Middle = 256, Line = 25, Gap = 16;
    if (!hasPages()) return;
    char text[80];
    const std::string letters = s.page && sizeOfPage() ? " " + TrackList_PageLabel(list(), s.page - 1) : "";
    // Shown pages count from 1, so the game's own list is page 1 and the first page of installed
    // tracks is page 2.
    std::snprintf(text, sizeof text, "%s%s   Page %u/%u", s.page ? "Custom" : "Vanilla", letters.c_str(), s.page + 1, pageCount());
    Font_DrawString(text, Middle + offset, Line, Font::Small, TextColour::Orange | TextColour::AlignCentre);
    // Half the width of the text plus a gap, so the arrows keep their distance whatever the length
    // of the text.
    const i32 half = Font_ShownWidth(text, Font::Small) / 2 + Gap;
    Menu_DrawArrowPair(Middle + offset - half, Middle + offset + half, Line + 3);
}

void TrackBrowser_Draw(i32 offset) {
    constexpr i32 ListMiddle = 158, TextLine = 100, TextWidth = 260;
    std::vector<TrackRowText> rows;
    // Just the entries of this page are handed over, so they are also the total for the scroll
    // bar. An empty page gives a total of 0, for which TrackRows_Draw keeps the box at full
    // height.
    for (u32 i = 0; i < sizeOfPage(); ++i) rows.push_back({nameOf(*TrackList_VisibleEntryAt(list(), (s.page - 1) * TracksOfPage + i)), i == row(), true});
    if (rows.empty()) UiText_DrawWrappedBlock(emptyPageText().c_str(), ListMiddle + offset, TextLine, TextWidth);
    TrackRows_Draw(rows, 0, i32(rows.size()), offset);
    drawPanel(offset);
    drawFooter();
}
