/*
 * Puts text warnings about the loaded seed on the screen and draws the help panel for placing item
 * boxes. Banner_DrawWarnings reads the seed's facts on each call, and Banner_MissingContent turns
 * them into two lines without drawing anything itself. The warnings stand at fixed heights, so
 * that one of them does not move another. The panel takes its content from a BoxAuthorView and the
 * game mode, and the height of its box has to agree with the rows that are drawn.
 */
#include "game/draw/hud/banners.h"

#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/level.h"
#include "core/publisher_settings.h"
#include "game/asks/menus.h"
#include "game/asks/seed_display.h"
#include "game/engine/game_globals.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/menu_box.h"

#include <cstdio>
#include <string>

using namespace ids;

namespace {
constexpr i32 Left = 16, ScreenCentre = 256;

// Passes the length along with the pointer, so the text needs no zero byte at its end.
void line(std::string_view text, i32 y, u32 colour = TextColour::Red) { Font_DrawString(text.data(), i32(text.size()), Left, y, Font::Small, colour); }

using Lines = std::array<std::string, 2>;

// With a count of 3, the first line is "!! 3 CUSTOM TRACKS MISSING !!", or "3 TRACKS MISSING.
// ZYROX 2 LOCKED" if the final is locked.
Lines missingTracks(i32 count, bool finalLocked) {
    const std::string tracks = std::to_string(count) + (finalLocked ? " TRACK" : " CUSTOM TRACK") + (count == 1 ? "" : "S");
    return {finalLocked ? tracks + " MISSING. ZYROX 2 LOCKED" : "!! " + tracks + " MISSING !!", "OPTIONS > Mods > Seed"};
}
}  // namespace

std::array<std::string, 2> Banner_MissingContent(const ApHudFacts& seed) {
    static const std::string Vortex = "!! MALGRIM VORTEX REQUIRED !!", Content = "!! CUSTOM CONTENT REQUIRED !!";
    const Lines verify = {Vortex, "Verify Malgrim Vortex: Zyrox 2 locked."};
    const bool venue = seed.venueMissing, locked = seed.finalBossLocked, content = seed.contentMissing;
    if (seed.planBound) {
        // The bool adds 1 for the venue: two missing tracks and a missing venue are reported as 3.
        if (venue || (content && seed.missingTracks > 0)) return missingTracks(seed.missingTracks + venue, locked);
        if (!content) return {};
        // Reached only if content is missing but neither the venue nor a number of tracks is known
        // to be, so no count is named.
        return locked ? verify : Lines{Content, "OPTIONS > Mods > Seed"};
    }
    // These warnings never appear at present: without `planBound`, `venue`, `locked` and `content` are false.
    if (venue) return {Vortex, locked ? "MALGRIM PADS AND ZYROX 2 LOCKED" : "Install Malgrim Vortex: pad locked."};
    if (locked) return verify;
    return content ? Lines{Content, "OPTIONS > Mods: verify."} : Lines{};
}

void Banner_DrawWarnings() {
    const ApHudFacts& seed = ApHud_Facts();
    if (seed.clientTooOld) {
        line(std::string("!! ") + Publisher::GameNameInCapitals + " OUT OF DATE !!", 20);
        line("Update client. Gates may be wrong.", 32);
    }
    const Lines missing = Banner_MissingContent(seed);
    // Both rows are passed on even if nothing is missing; the strings then have length 0.
    line(missing[0], 48);
    line(missing[1], 60);
    if (const SeedVersionLines* newer = ApVersion_CheckSeedPair()) Banner_DrawSeedVersion(newer->seed, newer->client, ScreenCentre, 100, 12);
    // This return ends the function, so a warning added below it would appear only when the boxes
    // differ.
    if (!seed.boxesDiffer) return;
    line("ITEM BOX CHECKS OFF ON SOME TRACKS", 72);
    line("Your box file has fewer than this seed.", 84);
}

void Banner_DrawSeedVersion(std::string_view first, std::string_view second, i32 x, i32 y, i32 step) {
    // With y = 100 and step = 12, the rows land at 100, 112 and 124.
    for (const std::string_view text : {first, second, std::string_view("Update the client and apworld.")}) {
        Font_DrawString(text.data(), i32(text.size()), x, y, Font::Small, TextColour::AlignCentre | TextColour::Orange);
        y += step;
    }
}

const char* BoxAuthor_LevelKey(i32 level) {
    // The range has to be tested before the table is read. The key also goes to "%s" in
    // drawAuthorLines, so it must end with a zero byte.
    const bool known = level >= 0 && level <= Level::CellarWorks;
    return known ? LevelTable[std::size_t(level)].key.data() : "?";
}

static void drawAuthorLines(const BoxAuthorView& view) {
    constexpr u32 White = TextColour::White;
    // The only row in this mode, which is why BoxAuthor_Draw counts one line for it.
    if (Game().gameMode & GameMode::BossRace) return line("BOX AUTHOR  PAUSED IN BOSS RACES", 44, White);
    char text[96];
    std::snprintf(text, sizeof text, "BOX AUTHOR  %s  %d HERE", BoxAuthor_LevelKey(view.level), view.placed);
    line(text, 44, White);
    const BoxPlace& at = view.place;
    // The index starts at 0 and the display at 1: index 0 of 5 boxes reads "BOX 1 OF 5".
    if (view.selected >= 0)
        std::snprintf(text, sizeof text, "BOX %d OF %d  %d %d %d", view.selected + 1, view.placed, at.x, at.y, at.z);
    else
        std::snprintf(text, sizeof text, "LAST %d %d %d", at.x, at.y, at.z);
    // Without a selected or last box this row stays blank, but the box behind the texts keeps its
    // height.
    if (view.selected >= 0 || view.hasLast) line(text, 56, White);
    line(UiText_MapPadGlyphs(view.moving ? "MOVING  D-PAD SLIDE  SELECT: DONE" : "SELECT: DROP  +L1 DELETE  +* MOVE"), 68, White);
    line(UiText_MapPadGlyphs(view.moving ? "L1 R1 HEIGHT" : "+R1 SAVE  +[ +@ PICK  +^ EXPORT"), 80, White);
    line("SEEDS COUNT BOXES 1 TO " + std::to_string(view.mostInSeed) + " AT MOST", 92, White);
    if (view.message) line(view.message, 104, White);
    if (view.message && view.messageFrames > 0) line("IN BOX-SUBMISSIONS BY THE GAME", 116, White);
}

void BoxAuthor_Draw(const BoxAuthorView& view) {
    constexpr i16 Top = 40, Line = 12, Width = 484;
    // Must match the rows in drawAuthorLines: five from 44 to 92, a sixth at 104 for a message and
    // a seventh at 116 for exported files. Five rows give a height of 5 * 12 + 4 = 64, so the box
    // reaches from 40 to 104.
    const i32 lines = Game().gameMode & GameMode::BossRace ? 1 : !view.message ? 5 : view.messageFrames > 0 ? 7 : 6;
    drawAuthorLines(view);
    Menu_DrawBox({Left - 6, Top, Width, i16(lines * Line + 4)}, BoxStyle::Opaque | BoxStyle::NoBorder | BoxStyle::NoShadow,
                 Game().textOtEntry);  // The box is drawn with the texts, so that it covers the race display.
}
