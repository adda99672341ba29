/*
 * Chooses the texts that name a race and draws them on two bars that slide in from the top and
 * bottom of the first view. A custom track's title takes precedence over the level's own, and is
 * first reduced to printable capitals. The title card asks for the current race's title, measures
 * it to size the lower bar, then draws the texts and at last the bars. Titles of custom tracks
 * share one static string, so a caller that keeps the text must copy it.
 */
#include "game/world/race/track_names.h"

#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/level.h"
#include "core/ids/pad_number.h"
#include "core/ids/text.h"
#include "core/utf8.h"
#include "game/asks/custom_tracks.h"
#include "game/asks/hub_doors.h"
#include "game/asks/menus.h"
#include "game/asks/race_field.h"
#include "game/asks/seed_display.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/text/game_text.h"
#include "game/world/race/race_kind.h"

#include <algorithm>
#include <cstdio>

using namespace ids;

namespace {
constexpr i32 CupCount = 5;
constexpr const char* VortexTitle = "MALGRIM VORTEX";

// The result points into `text`, so the string behind it must outlive the view.
std::string_view trimmed(std::string_view text) {
    while (!text.empty() && text.back() == ' ') text.remove_suffix(1);
    while (!text.empty() && text.front() == ' ') text.remove_prefix(1);
    return text;
}

// Characters outside printable ASCII become '?', which TrackNames_Normalise later uses to
// recognise an unreadable title.
char capitalOf(char c) {
    if (c >= 'a' && c <= 'z') return char(c - 'a' + 'A');
    return c >= 0x20 && c <= 0x7E ? c : '?';
}

// The gem cup ids, 100 to 104, are tested first because they aren't level ids. Other ids above the
// last titled level give "?".
const char* titleOfLevel(i32 id) {
    if (id >= PadNumber::GemCup0 && id < PadNumber::GemCup0 + CupCount) return Text_LookupString(Text::GemCup0 + id - PadNumber::GemCup0);
    return id <= Level::Scrapbook ? Text_LookupString(levelTitle(id)) : "?";
}

// Null means that the race has no custom title, and callers then use the level's own.
const char* customTitle() {
    if (const char* const title = CustomTrack_CurrentTitle()) return title;
    return CustomTrack_IsVortexServed() ? VortexTitle : nullptr;
}

constexpr i32 SlideFrames = 30, BarHeight = 30, LineHeight = 2;
constexpr u32 CardColour = 0, LineColour = 0x00A5FF;

const char* bossLine(i32 boss) {
    const GarageSign* const sign = GarageSign_Find(boss);
    return sign && !sign->title.empty() ? sign->title.c_str() : Text_LookupString(Text::BossRace0 + boss);
}

// The first match wins, so the order of the tests matters when several mode bits are set: an
// arcade cup has to be found before the plain Cup and Arcade tests. Trophy and token races are
// what is left when no bit matches.
const char* modeLine(const GameState& game) {
    const u32 mode = game.gameMode;
    if (Race_IsArcadeCup(game)) return Text_LookupString(Text::ArcadeCup0 + game.cupId);
    if (mode & GameMode::Relic) return Text_LookupString(Text::RelicRace);
    if (mode & GameMode::Crystal) return Text_LookupString(Text::CrystalChallenge);
    if (mode & GameMode::Cup) return ApCup_CupName() ? ApCup_CupName() : Text_LookupString(Text::GemCup0 + game.cupId);
    if (mode & GameMode::Arcade) return Text_LookupString(Text::MainArcade);
    if (mode & GameMode::TimeTrial) return Text_LookupString(Text::MainTimeTrial);
    if (mode & GameMode::BossRace) return bossLine(game.bossId);
    return Text_LookupString(game.gameMode2 & GameMode2::TokenRace ? Text::TokenRace : Text::TrophyRace);
}

// Packs y above x in one word. The casts to u16 keep the sign bits of a negative x out of y:
// at(-1, 2) is 0x0002FFFF.
constexpr u32 at(i32 x, i32 y) { return u32(u16(x)) | u32(u16(y)) << 16; }
void rectangle(u32 colour, i32 x, i32 y, i32 width, i32 height) {
    GameState& game = Game();
    Prim_AddPolyF4(game.drawBuffer->primitives, game.textOtEntry, colour, at(x, y), at(x + width, y), at(x, y + height), at(x + width, y + height));
}

// A long title waits, then moves letter by letter until its end is visible.
const char* scrolled(const char* title, i32 width, i32 frame) {
    // If frames(1) is 1, frame 57 allows (57 - 45) / 4 = 3 letters to be skipped. The loop stops
    // earlier once the rest fits the width, so the end of the title stays in view.
    constexpr i32 Wait = 45, FramesALetter = 4;
    for (i32 letters = (frame / frames(1) - Wait) / FramesALetter; letters > 0 && Font_ShownWidth(title, Font::Big) > width; --letters) ++title;
    return title;
}

void drawModeLines(const GameState& game, i32 centre, i32 top) {
    constexpr i32 CupRaces = 4;
    const u32 colour = TextColour::Orange | TextColour::AlignCentre;
    if (!Race_IsCup(game)) {
        Font_DrawString(modeLine(game), centre, top + 7, Font::Big, colour);
        return;
    }
    char race[64];
    // cupRaceIndex counts from 0, so index 2 shows as 3/4.
    std::snprintf(race, sizeof race, "%s %ld/%d", Text_LookupString(Text::RaceNumber), long(game.cupRaceIndex + 1), CupRaces);
    Font_DrawString(modeLine(game), centre, top + 1, Font::Big, colour);
    Font_DrawString(race, centre, top + 18, Font::Small, colour);
}
}  // namespace

i32 ApCup_BossTrackOr(i32 level) {
    const i32 hub = ApCup_CurrentIndex();
    return hub >= 0 ? LevelOfBoss[std::size_t(hub)] : level;
}

std::string TrackNames_Normalise(std::string_view title) {
    constexpr std::size_t Longest = 640;
    std::string line;
    const std::string plain = Text_Foreign(Utf8_TitleToAscii(title));
    for (const char c : trimmed(plain)) {
        // This limit fits the buffer of 641 characters in the title card, with one for the
        // terminator.
        if (line.size() < Longest) line += capitalOf(c);
    }
    return line.find_first_not_of("? ") == line.npos ? "CUSTOM TRACK" : line;  // the title has no readable letters
}

std::string TrackNames_Credits() {
    const char* const credits = TrackCredits_ForLevel(-1);
    return credits ? Text_Foreign(credits) : "";
}

// For a custom track the text lives in `line`, which the next such call overwrites.
const char* TrackNames_Title(i32 id) {
    static std::string line;
    if (id >= 0) return titleOfLevel(id);
    const char* const title = customTitle();
    if (!title) return titleOfLevel(Game().levelId);
    line = TrackNames_Normalise(title);
    return line.c_str();
}

void TrackNames_DrawTitleCard() {
    constexpr i32 Margin = 64, TitleRise = 23, WithCredits = 29, CreditsRise = 11;
    const GameState& game = Game();
    if (!(game.stateFlags & StateFlag::HudShown)) return;
    const CameraView& view = game.viewRecords[0];
    const std::string whole = TrackNames_Title(-1);
    // `away` is how far the bars are still outside the view: 20 at frame 10, and 0 from frame 30
    // on.
    const i32 width = view.width - Margin, away = std::max(SlideFrames - game.race.titleCardFrames, 0);
    const i32 more = customTitle() ? Text_WrapOverflow(whole.c_str(), width) : 0,
              lowerBar = BarHeight + more;  // titles of custom tracks may need several lines
    // The lower bar's way is scaled by its height, so that a taller bar starts fully hidden and
    // arrives together with the upper one. With a height of 60 and `away` at 15 it is 30 pixels
    // out.
    const i32 top = view.y - away, bottom = view.y + view.height + away * lowerBar / BarHeight, centre = view.x + view.width / 2;
    drawModeLines(game, centre, top);
    char title[641];
    const std::string credits = TrackNames_Credits();
    const i32 line = bottom - (credits.empty() ? TitleRise : WithCredits);
    if (more > 0) {
        UiText_DrawWrappedAbove(whole.c_str(), centre, line, width);
    } else {
        Font_TruncateToWidth(scrolled(whole.c_str(), width, game.race.titleCardFrames), title, sizeof title, width, Font::Big);
        Font_DrawString(title, centre, line, Font::Big, TextColour::White | TextColour::AlignCentre);
    }
    if (!credits.empty()) {
        Font_TruncateToWidth(credits.c_str(), title, sizeof title, width, Font::Small);
        Font_DrawString(title, centre, bottom - CreditsRise, Font::Small, TextColour::Orange | TextColour::AlignCentre);
    }
    // Each line covers two rows of its bar and is added before it. In the console's ordering
    // tables a primitive added later to the same entry is drawn earlier, so the bar ends up behind
    // its line.
    rectangle(LineColour, view.x, top + BarHeight - LineHeight, view.width, LineHeight);
    rectangle(CardColour, view.x, top, view.width, BarHeight);
    rectangle(LineColour, view.x, bottom - lowerBar, view.width, LineHeight);
    rectangle(CardColour, view.x, bottom - lowerBar, view.width, lowerBar);
}
