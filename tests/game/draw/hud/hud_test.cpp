/*
 * Sets the state of a racer and the game by hand, draws one part of the display and checks what
 * arrives. Flat quads are read back from the packet memory that RaceDisplay prepares, while texts
 * and letters are caught by a Paper; functions that only calculate are checked by their results.
 * Some state outlives a test, such as the aspect, so it is put back at the end.
 */
#include "core/ids/game_mode.h"
#include "core/ids/icon.h"
#include "core/ids/kart.h"
#include "core/ids/pad.h"
#include "core/ids/progress.h"
#include "game/asks/seed_display.h"
#include "game/draw/hud/banners.h"
#include "game/draw/hud/counters.h"
#include "game/draw/hud/end_messages.h"
#include "game/draw/hud/found_here.h"
#include "game/draw/hud/gauges.h"
#include "game/draw/hud/held_item.h"
#include "game/draw/hud/hud_block.h"
#include "game/draw/hud/hud_layout.h"
#include "game/draw/hud/minimap.h"
#include "game/draw/hud/pause_pages.h"
#include "game/draw/hud/race_clock.h"
#include "game/draw/hud/race_hud.h"
#include "game/draw/hud/result_panels.h"
#include "game/draw/hud/standings.h"
#include "game/engine/controller.h"
#include "game/engine/driver.h"
#include "game/engine/formats/level_format.h"
#include "game/engine/lap_times.h"
#include "game/engine/picture/font.h"
#include "game/engine/picture/wrapped_text.h"
#include "game/engine/race_time.h"
#include "game/engine/view/frame_buffers.h"
#include "game/engine/view/player_views.h"
#include "game/world/scene/prize.h"
#include "menu/game_menu.h"
#include "psx/gpu/link_bridge.h"
#include "renderer/renderer.h"
#include "tests/support/console_static.h"
#include "tests/support/fresh_game.h"
#include "tests/support/paper.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <string>
#include <vector>

using namespace ids;

namespace {
// Colours have red in the lowest byte: 0x0000FF is red and 0xFF0000 blue. Comparisons are exact to
// the point.
struct FlatQuad {
    u32 rgb;
    i32 left, top, right, bottom;
    bool operator==(const FlatQuad&) const = default;
};

class RaceDisplay : public testing::Test {
protected:
    RaceDisplay() {
        PsxBridge_Reset();
        m_memory = static_cast<u32*>(AllocMem(Size));
        PrimBuffer_Set(Game().displayBuffers[0].primitives, m_memory, Size);
        PsxBridge_RegisterRange("packets", m_memory, Size);
        Game().drawBuffer = &Game().displayBuffers[0];
        // The last word of the memory serves as the whole ordering table, for texts and menus
        // alike. It holds the end mark, so the chain of packets has an end.
        u32* const entry = m_memory + Size / 4 - 1;
        *entry = OtEnd;
        Game().textOtEntry = Game().drawBuffer->menuOtEntry = entry;
        Globals().controllers = &Pad_Controllers();
        racer = static_cast<Driver*>(AllocMem(sizeof(Driver)));
        std::memset(racer, 0, sizeof *racer);
        std::memset(&Hud_Block(), 0, sizeof(HudBlock));
        Game().drivers[0] = racer;
        Game().playerCount = 1;
        View_SetupForPlayer(Game().viewRecords[0], 0, 1);
        fps60Mode = 0;
    }
    // Runs before the member `game` is destroyed, so the bridge does not keep the range of this
    // test.
    ~RaceDisplay() override { PsxBridge_Reset(); }

    // Walks through the packets in the order in which they were written. The top byte of a
    // packet's first word is the number of words after it, so a flat quad with 5 leads on by 6.
    // Its corners are words 2 to 5, and the first and the last of them span the rectangle. Other
    // kinds of packets are passed over.
    std::vector<FlatQuad> quads() const {
        std::vector<FlatQuad> out;
        for (const u32* at = m_memory; at < Game().drawBuffer->primitives.cursor.get(); at += 1 + (*at >> 24))
            if (at[1] >> 24 == PolyCode::F4) out.push_back({at[1] & 0xFFFFFF, i16(at[2]), i16(at[2] >> 16), i16(at[5]), i16(at[5] >> 16)});
        return out;
    }
    bool drew(const FlatQuad& quad) const {
        const std::vector<FlatQuad> all = quads();
        return std::find(all.begin(), all.end(), quad) != all.end();
    }

    static constexpr i32 Size = 65536;
    FreshGame game;
    u32* m_memory;
    Driver* racer;
};
}  // namespace

TEST_F(RaceDisplay, TimerColumnTurnsRedAfterOneAndAHalfSeconds) {
    // 1440 ticks are one and a half seconds at 960 a second, so 1439 is the last yellow value.
    racer->airTime = 1439;
    Hud_DrawBigTimer(100, 100, *racer);
    EXPECT_TRUE(drew({0x00FFFF, 100, 78, 112, 100}));  // yellow, 22 pixels high
    racer->airTime = 1440;
    Hud_DrawBigTimer(200, 100, *racer);
    EXPECT_TRUE(drew({0x0000FF, 200, 78, 212, 100}));
}

TEST_F(RaceDisplay, MetersFillFromTheRight) {
    racer->speed = 2000;
    Hud_DrawSpeedMeter(100, 50, *racer);
    // The right edge stays at the given x: a speed of 2000 gives a bar of 11 points from 89 to
    // 100, and 9000 one of 49.
    EXPECT_TRUE(drew({0x00FFFF, 89, 47, 100, 50}));
    racer->speed = 9000;
    Hud_DrawSpeedMeter(100, 150, *racer);
    EXPECT_TRUE(drew({0xFF0000, 51, 147, 100, 150}));
    racer->stats.slideChargeMax = 30;
    racer->stats.slideSweetSpot = 15;
    // Both ends of the range leave the meter empty: a charge of 0 and one of 30 * 32 = 960, where
    // slideChargeMax is 30. The last quad but one is the filling, and a left edge at the given x
    // of 100 means that it has no width.
    for (const i16 empty : {0, 30 * 32}) {
        racer->slideCharge = empty;
        Hud_DrawSlideMeter(100, 200 + empty, *racer);
        EXPECT_EQ(quads()[quads().size() - 2].left, 100) << empty;
    }
}

TEST_F(RaceDisplay, TheDriftRingIsRoundInEveryPicture) {
    racer->stats.slideChargeMax = 30;
    racer->slideCharge = 100;
    const int before = g_rendererOptions.aspect;
    for (int aspect = 0; aspect < int(std::size(PictureShapes)); ++aspect) {
        g_rendererOptions.aspect = aspect;
        // Back to the start, so that quads() finds this ring alone.
        Game().drawBuffer->primitives.cursor = m_memory;
        Hud_DrawDriftRing(300, 100, *racer);
        const std::vector<FlatQuad> arcs = quads();
        ASSERT_EQ(arcs.size(), 16u);
        const auto [left, right] = std::ranges::minmax(arcs, {}, &FlatQuad::left);
        const auto [top, bottom] = std::ranges::minmax(arcs, {}, &FlatQuad::top);
        EXPECT_EQ(left.left + right.left, 600);
        const PictureShape& shape = PictureShapes[aspect];  // of a picture with 512 x 216 points
        // Points are turned into the picture's own units before the comparison, because a point is
        // shape.width / 512 wide and shape.height / 216 high. The tolerance is the width of two
        // points.
        EXPECT_NEAR((right.left - left.left) * shape.width / 512.0, (bottom.top - top.top) * shape.height / 216.0, shape.width / 256.0) << shape.name;
    }
    g_rendererOptions.aspect = before;
}

TEST_F(RaceDisplay, PanelsHaveSpaceForTheLaps) {
    // From 4 to 7 laps each further lap adds 8 to the height, and 8 laps have the panel of 5
    // again. The lift is 19 minus the height in each case, such as 19 - 74 = -55.
    const i32 cases[][3] = {{1, 74, -55}, {3, 74, -55}, {4, 55, -36}, {5, 63, -44}, {6, 71, -52}, {7, 79, -60}, {8, 63, -44}};
    for (const auto& c : cases) {
        EXPECT_EQ(TimesPanel_Box(c[0]).height, c[1]) << c[0];
        EXPECT_EQ(TimesPanel_Box(c[0]).lift, c[2]) << c[0];
    }
}

TEST_F(RaceDisplay, ASinglePlayerSkipsTheTimes) {
    Globals().playerTapped[0] = PadBit::Cross;
    // The tap moves a single player ahead to frame 110 and is used up, so it cannot act a second
    // time. With two players the panel just counts on by one frame.
    Hud_DrawTimesPanel(0, 0);
    EXPECT_EQ(racer->resultsFrames, 110);
    EXPECT_EQ(Globals().playerTapped[0], 0u);
    Game().playerCount = 2;
    racer->resultsFrames = 0;
    Globals().playerTapped[0] = PadBit::Cross;
    Hud_DrawTimesPanel(0, 0);
    EXPECT_EQ(racer->resultsFrames, 1);
}

TEST_F(RaceDisplay, HiddenPanelsEndTheWait) {
    Game().race.endCountdown = 130;
    Globals().controllers->pads[0].packet = Globals().controllers->packets[0];
    Globals().controllers->pads[0].pressed = PadBit::Start;
    // At 130 the press of Start comes too early; at 119 it sets the flag to 2, which hides the
    // panel.
    EndOfRace_DrawBattleTallies();
    EXPECT_EQ(Game().race.panelFlags[0], 0) << "too early to hide";
    Game().race.endCountdown = 119;
    EndOfRace_DrawBattleTallies();
    EXPECT_EQ(Game().race.panelFlags[0], 2);
    Globals().controllers->pads[0].pressed = 0;
    const u32* const drawn = Game().drawBuffer->primitives.cursor;
    // With no panel left to wait for, this call draws nothing, sets the countdown to 0 and clears
    // the flag.
    EndOfRace_DrawBattleTallies();
    EXPECT_EQ(Game().drawBuffer->primitives.cursor, drawn) << "the picture only gets dark for players who wait for others";
    EXPECT_EQ(Game().race.endCountdown, 0);
    EXPECT_EQ(Game().race.panelFlags[0], 0);
}

TEST(EndMessages, FitIntoAQuarterOfTheScreen) {
    constexpr u8 Hidden = 2;
    const Paper paper;
    Game().playerCount = 4;
    Game().gameMode = GameMode::Battle;
    Globals().controllers = &Pad_Controllers();
    for (i32 player = 0; player < 4; ++player) {
        View_SetupForPlayer(Game().viewRecords[player], player, 4);
        Game().race.panelFlags[player] = Hidden;
    }
    Game().race.panelFlags[3] = 0;  // the others wait for this player
    Globals().controllers->pads[3].packet = Globals().controllers->packets[3];
    EndOfRace_DrawBattleTallies();
    EXPECT_FALSE(paper.glyphs().empty());
    for (const auto& [letter, translucent] : paper.glyphs()) {
        // Only x is checked, so view 0 or 1 stands for its whole column of the screen.
        const CameraView& view = Game().viewRecords[letter.x < 256 ? 0 : 1];
        EXPECT_GE(letter.x, view.x);
        EXPECT_LE(letter.x + letter.width, view.x + view.width + 1) << "with the letter's shadow";
    }
}

TEST(Standings, StandBetweenTheTimesOfTheLapsAndThePlace) {
    for (const i16 laps : {1, 3, 5, 7}) {
        const Paper paper;
        GameState& game = Game();
        game.playerCount = 1;
        game.gameMode = GameMode::Adventure;
        game.lapCount = laps;
        static auto& racers = Console_Static<Driver[8]>();
        for (i32 seat = 0; seat < 8; ++seat) {
            racers[seat] = {};
            racers[seat].driverId = u8(seat);
            racers[seat].rank = i16(seat);
            game.drivers[seat] = game.driversByRank[seat] = &racers[seat];
        }
        std::memset(&Hud_Block(), 0, sizeof(HudBlock));
        Hud_DrawPositions(game);
        EXPECT_FALSE(paper.glyphs().empty());
        for (const auto& [shape, translucent] : paper.glyphs()) {
            EXPECT_GE(shape.y, Hud_LapRowsEnd(game, Hud_Layout(1).clock.y)) << laps;
            EXPECT_LE(shape.y + shape.height, Hud_Layout(1).place.y) << laps;
        }
        // The racers are static and outlive this round, so both tables have to let go of them.
        std::ranges::fill(game.drivers, nullptr);
        std::ranges::fill(game.driversByRank, nullptr);
    }
}

TEST(TimesPanel, StandsInTheHalfOfItsPlayer) {
    constexpr i32 AtRest = 200;
    Paper paper;
    GameState& game = Game();
    game.playerCount = 2;
    game.lapCount = 3;
    static auto& racers = Console_Static<Driver[2]>();
    for (u8 seat = 0; seat < 2; ++seat) {
        View_SetupForPlayer(game.viewRecords[seat], seat, 2);
        racers[seat] = {};
        racers[seat].driverId = seat;
        racers[seat].resultsFrames = AtRest;
        game.drivers[seat] = &racers[seat];
        paper.clear();
        Hud_DrawTimesPanel(seat, 0);
        EXPECT_FALSE(paper.glyphs().empty());
        const CameraView& view = game.viewRecords[seat];
        for (const auto& [letter, translucent] : paper.glyphs()) EXPECT_TRUE(letter.y >= view.y && letter.y < view.y + view.height) << seat << ": " << letter.y;
    }
    std::ranges::fill(game.drivers, nullptr);
}

TEST(HeldItem, ShowsHowManyAreLeft) {
    Paper paper;
    static auto& racer = Console_Static<Driver>();
    racer = {};
    racer.weaponKind = Weapon::Missile3;
    // A number stands next to two or more items; the last one is shown without.
    for (const auto& [left, shown] : {std::pair(3, "3"), std::pair(2, "2"), std::pair(1, "")}) {
        paper.clear();
        racer.weaponCount = u8(left);
        Hud_DrawItemIcon(0, 0, 0, &racer);
        EXPECT_EQ(paper.text(), shown);
    }
}

TEST(BattleScore, IsThatOfTheTeam) {
    const Paper paper;
    static auto& racer = Console_Static<Driver>();
    racer = {};
    racer.driverId = 2;
    Game().gameMode = GameMode::Battle | GameMode::BattlePoints;
    // Driver 2 plays for team 1. The 7 is found by way of teams[2], as scores[2] is not set here.
    Game().battle.teams[2] = 1;
    Game().battle.scores[1] = 7;
    Hud_DrawBattleScore(0, 0, racer);
    EXPECT_EQ(paper.text(), "77") << "the number and its shadow";
}

TEST(RaceClock, TellsTheTimeOfEachLapAndOfTheRunningOne) {
    Paper paper;
    GameState& game = Game();
    game.gameMode = GameMode::Adventure;
    game.lapCount = 3;
    static auto& racer = Console_Static<Driver>();
    racer = {};
    LapTimes_Set(0, 31 * TicksPerSecond, 0);
    LapTimes_Set(1, 42 * TicksPerSecond, 0);
    const struct {
        i32 clock;  // in seconds
        std::vector<std::string> times;
    } cases[] = {{20, {"0:20:00"}}, {31 + 24, {"0:31:00", "0:24:00"}}, {31 + 42 + 7, {"0:31:00", "0:42:00", "0:07:00"}}};
    // Finished laps show the times set above, and the running one what is left of the clock: 55 s
    // - 31 s = 24 s, and 80 s - 73 s = 7 s.
    for (const auto& [clock, times] : cases) {
        paper.clear();
        racer.lapIndex = u8(times.size() - 1);
        game.raceClock = clock * TicksPerSecond;
        Hud_DrawRaceTime(0, 0, 0, racer);
        std::string rows;
        for (std::size_t i = 0; i < times.size(); ++i) {
            const std::string name = "l" + std::to_string(i + 1);
            rows += name + name + times[i] + times[i];  // each text appears twice, because of its shadow
        }
        EXPECT_TRUE(paper.text().ends_with(rows)) << paper.text();
    }
}

TEST_F(RaceDisplay, MapTurnsWithItsOrientation) {
    MapRecord map = {1000, 1000, 0, 0, 100, 50, 400, 100, 0};
    // The world of 1000 x 1000 is shown 100 wide and 50 high at (400, 100). Unturned, (100, 400)
    // gives 400 + 100 * 100 / 1000 = 410 and 100 + 400 * 50 / 1000 = 120. Orientation 1 swaps the
    // axes: 400 + 40 = 440 and 150 - 5 = 145.
    const i32 expected[][2] = {{410, 120}, {440, 145}, {490, 130}, {460, 105}};
    for (u16 orientation = 0; orientation < 4; ++orientation) {
        i32 x = 100, z = 400;
        map.orientation = orientation;
        Hud_WorldToMinimap(map, x, z);
        EXPECT_EQ(x, expected[orientation][0]) << orientation;
        EXPECT_EQ(z, expected[orientation][1]) << orientation;
    }
    // With three players the map moves by -60 and 10: 410 becomes 350 and 120 becomes 130.
    Game().playerCount = 3;
    map.orientation = 0;
    i32 x = 100, z = 400;
    Hud_WorldToMinimap(map, x, z);
    EXPECT_EQ(x, 350);
    EXPECT_EQ(z, 130);
}

TEST_F(RaceDisplay, PagesSlideAsLongAtBothSpeeds) {
    // Frames count down to 0. At the lower speed a page moves 128 a frame: the old one is at 128
    // with 7 frames left, and the new one comes from -512 with 4 left.
    EXPECT_EQ(Pause_SlideAt(7, 1).offset, 128);
    EXPECT_FALSE(Pause_SlideAt(5, 1).incoming);
    EXPECT_EQ(Pause_SlideAt(4, 1).offset, -512);
    EXPECT_TRUE(Pause_SlideAt(4, 1).incoming);
    EXPECT_EQ(Pause_SlideAt(0, -1).offset, 0);
    fps60Mode = 1;
    // Twice as many frames at half the step: 9 left means -9 * 64 = -576, and the pages change
    // between 10 and 9 instead of 5 and 4.
    EXPECT_FALSE(Pause_SlideAt(10, 1).incoming);
    EXPECT_EQ(Pause_SlideAt(9, 1).offset, -576);
    fps60Mode = 0;
}

TEST(Prize, HintsComeInTheirOrder) {
    u32 heard = 0;
    for (const i32 hint : {24, 22, 23, 14, 15, 16, 17}) {
        EXPECT_EQ(Prize_NextHint(heard), hint);
        heard |= 1u << (RewardBit::Hint0 + hint - 128);
    }
    EXPECT_EQ(Prize_NextHint(heard), -1);
}

TEST(FoundHere, TellsWhatAndWhose) {
    const struct {
        i32 code, challenge;
        const char* title;
    } cases[] = {{512, 0, "CUSTOM TROPHY"}, {6, -1, "TROPHY WON"},      {21, 3, "PODIUM"}, {22, -1, "SAPPHIRE RELIC"},
                 {57, -1, "GOLD RELIC"},    {75, -1, "PLATINUM RELIC"}, {76, -1, ""}};
    for (const auto& c : cases) EXPECT_STREQ(FoundHere_Title(c.code, c.challenge), c.title) << c.code;
    // The two bytes of the accented letter become a plain E, and %s stays as it is, since the name
    // is not used as a format.
    EXPECT_EQ(FoundHere_Detail({0, -1, "Master Sword", "P\xC3\xA9p%s", false}), "MASTER SWORD FOR PEP%S");
    EXPECT_EQ(FoundHere_Detail({0, -1, "", "", true}), "AP ITEM AWARDED");
}

TEST(Banners, NameWhatIsMissing) {
    ApHudFacts seed;
    EXPECT_EQ(Banner_MissingContent(seed)[0], "");
    seed.contentMissing = true;
    EXPECT_EQ(Banner_MissingContent(seed)[1], "OPTIONS > Mods: verify.");
    seed.planBound = true;
    seed.missingTracks = 1;
    EXPECT_EQ(Banner_MissingContent(seed)[0], "!! 1 CUSTOM TRACK MISSING !!");
    // The venue counts as a missing track as well: one track and the venue make 2.
    seed.venueMissing = seed.finalBossLocked = true;
    EXPECT_EQ(Banner_MissingContent(seed)[0], "2 TRACKS MISSING. ZYROX 2 LOCKED");
    EXPECT_STREQ(BoxAuthor_LevelKey(Level::CellarWorks), "CELLAR_WORKS");
    EXPECT_STREQ(BoxAuthor_LevelKey(25), "?");
}

TEST_F(RaceDisplay, WrapsTextsWithinTheirWidth) {
    const i32 line = Font_Metrics(Font::Small).lineHeight;  // letters and spaces take 13 pixels each, so "ab cd" takes 65
    EXPECT_EQ(Font_DrawWrapped("", 0, 0, 100, Font::Small, 0), 0);
    // A line has to be narrower than the limit: 65 points fit into 66 but not into 65.
    EXPECT_EQ(Font_DrawWrapped("ab cd", 0, 0, 66, Font::Small, 0), line);
    EXPECT_EQ(Font_DrawWrapped("ab cd", 0, 0, 65, Font::Small, 0), 2 * line);
    EXPECT_EQ(Font_DrawWrapped("abcdefgh", 0, 0, 60, Font::Small, 0), 2 * line);  // a word that is too long is divided
    EXPECT_EQ(Font_DrawWrapped("a\rb", 0, 0, 500, Font::Small, 0), 2 * line);
    // No letter fits into one point, yet each line still takes one, so the wrapping comes to an
    // end.
    EXPECT_EQ(Font_DrawWrapped("abc", 0, 0, 1, Font::Small, 0), 3 * line);
}
