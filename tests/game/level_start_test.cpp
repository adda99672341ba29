/*
 * Starts races on a test level and checks what a start, a restart, a pause, a lap and an end do to
 * the game's shared state. Most tests create a `Start`, which leaves a race that has just begun,
 * then change fields of Game() and call the race functions directly. A restart is Race_Restart
 * followed by Race_OnStart. The lap tests don't drive: they put drivers between checkpoints and
 * update the places after each move. The last test needs no race and works on the request for a
 * restored one.
 */
#include "core/dev_switches.h"
#include "core/ids/archive.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/progress.h"
#include "core/settings.h"
#include "game/asks/records.h"
#include "game/engine/cards/progress.h"
#include "game/engine/controller.h"
#include "game/engine/ghost_tape.h"
#include "game/engine/lap_times.h"
#include "game/engine/loading/level_setup.h"
#include "game/engine/race_entry.h"
#include "game/engine/random.h"
#include "game/level_start.h"
#include "game/world/hazards/added_objects.h"
#include "game/world/race/logic_frame.h"
#include "game/world/race/race_births.h"
#include "game/world/race/race_end.h"
#include "game/world/race/race_laps.h"
#include "game/world/race/recording_identity.h"
#include "game/world/scene/mask_hint.h"
#include "game/world/weapons/boss_weapons.h"
#include "psx/console_space.h"
#include "psx/vblank.h"
#include "tests/support/fresh_game.h"
#include "tests/support/test_level.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <set>

using namespace ids;

namespace {
// Brings a race to the moment after its start. The base prepares the game first, then the fields
// that a start reads are filled in, and Race_Leave clears what an earlier race may have left
// before Race_OnStart creates the drivers.
struct Start : FreshLevel {
    explicit Start(u32 mode, u8 players = 1) : FreshLevel(players, Level::DustbowlGorge, mode) {
        GameState& game = Game();
        game.level = TestLevel_Load(Archive::level(Level::DustbowlGorge) + 1);
        game.overlayIndex = Overlay::Race;
        game.lapCount = 3;
        game.levelFreshlyLoaded = 1;
        // With -1 the field has its usual size. A count left here would shorten it, as in
        // AShortFieldStandsTogether.
        Race_EntryState().rosterCount = -1;
        Globals().controllers = &Pad_Controllers();
        for (i16 seat = 0; seat < 8; ++seat) Globals().characterIds[seat] = seat;
        Race_Leave(game);
        Race_OnStart(game);
    }
    // Runs before the base's destructor, so the level pointer is already gone when that one
    // begins.
    ~Start() { Game().level = nullptr; }
    int drivers() const {
        return int(std::count_if(std::begin(Game().drivers), std::end(Game().drivers), [](const Ptr<Driver>& driver) { return bool(driver); }));
    }
};
}  // namespace

TEST(RaceStart, RivalsOfAnAdventureAreAsFastAsTheOptionsSay) {
    const auto slowDown = [](i32 difficulty) {
        g_settings.aiDifficulty = difficulty;
        const Start start(GameMode::Adventure);
        EXPECT_EQ(Globals().attemptCounters[Level::DustbowlGorge], 1);
        // The setting is back at 0 before the table is read, so the value below must have been
        // fixed during the start.
        g_settings.aiDifficulty = 0;
        return Game().race.chaseTables[0]->slowDown;
    };
    EXPECT_LT(slowDown(0), slowDown(160)) << "nobody has a trophy";
    EXPECT_LT(slowDown(160), slowDown(640));
}

TEST(RaceStart, EachModeHasItsNumberOfDrivers) {
    const struct {
        const char* name;
        u32 mode;
        u8 players;
        int drivers;
    } cases[] = {{"arcade", GameMode::Arcade, 1, 8},
                 {"arcade for two", GameMode::Arcade, 2, 6},
                 {"versus for two", 0, 2, 2},
                 {"four", GameMode::Arcade, 4, 4},
                 {"time trial", GameMode::TimeTrial, 1, 1},
                 {"relic race", GameMode::Adventure | GameMode::Relic, 1, 1},
                 {"boss", GameMode::Adventure | GameMode::BossRace, 1, 2},
                 {"hub", GameMode::Adventure | GameMode::Hub, 1, 1}};
    for (const auto& c : cases) {
        const Start start(c.mode, c.players);
        EXPECT_EQ(start.drivers(), c.drivers) << c.name;
        // The drivers include the players, and the rest are rivals: arcade for two has 6 - 2 = 4
        // of them, and arcade for four has none.
        EXPECT_EQ(Game().aiCount, c.drivers - c.players) << c.name;
    }
}

TEST(RaceStart, EverybodyStandsOnHisOwnPlaceOfTheGrid) {
    const Start start(GameMode::Arcade);
    std::set<std::pair<i32, i32>> places;
    for (const Ptr<Driver> driver : Game().drivers) {
        // A set drops duplicates, so eight entries at the end prove that no two drivers share a
        // place.
        places.emplace(driver->position.x, driver->position.z);
        EXPECT_TRUE(driver->kartFlags & KartFlag::BehindLine);
    }
    EXPECT_EQ(places.size(), 8u);
    EXPECT_EQ(Game().drivers[0]->kartState, KartState::Revving);
    EXPECT_EQ(Game().startCountdown, 3840);
}

TEST(RaceStart, NobodyIsAheadInABattle) {
    const Start start(GameMode::Battle | GameMode::BattleLives, 3);
    for (int seat = 0; seat < 3; ++seat) EXPECT_EQ(Game().drivers[seat]->rank, 0) << seat;
}

TEST(RaceStart, AShortFieldStandsTogether) {
    Start start(GameMode::Arcade);
    // Counts the rivals, so with the player there are four drivers. It is set after the first
    // start and takes effect with the restart.
    Race_EntryState().rosterCount = 3;
    Race_Restart(Game());
    Race_OnStart(Game());
    EXPECT_EQ(start.drivers(), 4);
    // The short field fills the first four places and leaves no gaps between the drivers.
    for (int seat = 0; seat < 4; ++seat) EXPECT_LT(Game().race.gridSlots[seat], 4);
}

TEST(RaceStart, ARestartFindsTheSameMemoryAndTheSameChance) {
    const Start start(GameMode::Arcade);
    const i32 free = MemPack_FreeBytes();
    const u32 arena = Arena_UsedBytes();
    // Drawing a number also advances the state. The same number can come again after each restart
    // only if the restart puts the state back.
    const u32 chance = GameRng_Step(Game().rngState);
    for (int i = 0; i < 100; ++i) {
        // The restart begins from a race that has ended, so it has to clear this flag itself.
        Game().gameMode |= GameMode::RaceOver;
        Race_Restart(Game());
        Race_OnStart(Game());
        ASSERT_FALSE(Game().gameMode & GameMode::RaceOver);
        ASSERT_EQ(MemPack_FreeBytes(), free) << i;
        ASSERT_EQ(Arena_UsedBytes(), arena) << i;
        ASSERT_EQ(GameRng_Step(Game().rngState), chance) << i;
    }
}

TEST(RaceStart, APauseIsNoLongFrame) {
    const Start start(GameMode::TimeTrial);
    GameState& game = Game();
    Dev_Switches().fast = 1;  // in a fast run, vertical blanks don't depend on the clock
    const auto ticksOfFrame = [&game] {
        VSync_Wait(2);
        Game_LogicFrame(game, Pad_Controllers());
        return game.frameTicks;
    };
    // This call has no earlier frame of the test to be measured from, so its ticks aren't used.
    ticksOfFrame();
    const i32 usual = ticksOfFrame(), before = game.levelTicks;
    game.gameMode |= GameMode::Paused;
    // Long enough to hold the pause through the fifty frames below. Set to 0, it lets the pause
    // end in the next frame.
    game.pauseCountdown = 100;
    for (int frame = 0; frame < 50; ++frame) EXPECT_EQ(ticksOfFrame(), 32);
    EXPECT_EQ(game.levelTicks, before);
    game.pauseCountdown = 0;
    Globals().soundPaused = 1;
    ticksOfFrame();  // the pause ends in this frame
    EXPECT_FALSE(game.gameMode & GameMode::Paused);
    EXPECT_FALSE(Globals().soundPaused);
    // The first frame after the pause has the usual length. Otherwise the time of the pause would
    // be added to the race at once.
    EXPECT_EQ(ticksOfFrame(), usual);
    EXPECT_NEAR(usual, 32, 1);
    Dev_ReadSwitches();
}

TEST(RaceStart, WhatARaceHasBegunEndsWithIt) {
    const Start start(GameMode::Arcade);
    GameState& game = Game();
    EXPECT_EQ(game.race.gridSlots[0], 4);
    EXPECT_TRUE(game.race.aiWeapons);
    // From here on, values are moved away from their rest state, since a field that is already
    // clear would prove nothing about Race_Leave.
    Ghost_Recorder().recording = 1;
    game.gameMode |= GameMode::WarpBallOut;
    constexpr u32 OfScenes = GameMode2::FreezePodium | GameMode2::FreezeDoor | GameMode2::AwardKey;
    game.gameMode2 |= OfScenes;
    Pad_Controllers().pads[0].wheelBase = 39;
    game.race.frozenTicks = 960;
    Boss_Weapons().bossLastStep = 3;
    const LevelHeader& level = *game.level;
    ASSERT_TRUE(AddedObjects_Birth({"added", level.instances[0].model, {}, 0, 60}));
    MaskHint_Start(Hint::SavePoint, true);
    Race_Leave(game);
    EXPECT_EQ(game.race.gridSlots[0], 0) << "where the cameras of menus stand";
    EXPECT_FALSE(game.race.aiWeapons);
    EXPECT_FALSE(Ghost_Recorder().recording);
    EXPECT_FALSE(game.gameMode & GameMode::WarpBallOut);
    EXPECT_FALSE(game.gameMode2 & OfScenes) << "no scene holds the next hub";
    EXPECT_FALSE(Pad_Controllers().pads[0].wheelBase) << "no road shakes the wheel in a menu";
    EXPECT_FALSE(game.race.frozenTicks) << "time crates of a relic race";
    EXPECT_EQ(Boss_Weapons().bossLastStep, -1);
    EXPECT_TRUE(AddedObjects_All().empty());
    EXPECT_TRUE(HintSequence_IsIdle());
    EXPECT_EQ(start.drivers(), 0);
}

// A quick state brings back the ghost of its race, but what the player has beaten since stays.
TEST(RaceStart, AGhostThatIsBeatenAgainFromAStateIsNotTheNextOne) {
    const Start start(GameMode::TimeTrial);
    GameState& game = Game();
    // A reference into the stored progress, which restarts don't reset. Its flags decide which
    // ghost the next start brings.
    u32& beaten = Progress_Records().track[Level::DustbowlGorge].flags;
    const auto startAgain = [&game] {
        Race_Restart(game);
        Records_SelectCurrentTable();
        Race_OnStart(game);
    };
    // Ends the race one unit faster than the ghost. The end flag and the earlier result are
    // cleared first, so that the same race can end again, as it can after a quick state.
    const auto beatGhost = [&game] {
        game.gameMode &= ~GameMode::RaceOver;
        game.race.recordsResult = 0;
        game.drivers[0]->raceTime = game.race.ghostTime - 1;
        Race_End(game);
    };
    beaten = TrialStep::Target;
    startAgain();
    ASSERT_GT(game.race.ghostTime, 0);
    // There is no new start between the two rounds, so the ghost is still the first one. Its flag
    // is already set in the second round, and yet the win must not count for the second ghost.
    for (int time = 0; time < 2; ++time) {
        beatGhost();
        EXPECT_EQ(beaten, TrialStep::Target | TrialStep::FirstGhost);
        EXPECT_TRUE(game.race.recordsResult & RecordResult::FirstGhost);
    }
    startAgain();
    beatGhost();
    EXPECT_EQ(beaten, TrialStep::Target | TrialStep::FirstGhost | TrialStep::SecondGhost);
}

// Drives nine laps with the given seat. Seat 1 needs a race of two players, and it shows that laps
// and times are kept for each seat.
static void driveLaps(int seat) {
    const Start start(seat ? 0 : GameMode::Arcade, u8(seat + 1));
    GameState& game = Game();
    game.startCountdown = 0;
    game.lapCount = 9;
    Driver& driver = *game.drivers[seat];
    const Checkpoint* const points = Level_Part(game.level, game.level->checkpoints, game.level->checkpointCount);
    const u32 last = game.level->checkpointCount - 1;
    const auto driveTo = [&](u32 point) {
        // The quad belongs to the place that the driver is taken from, so it can't stay.
        driver.quadUnder = nullptr;
        driver.lastCheckpoint = u8(point);
        const SVec3 &at = points[point].position, &next = points[points[point].next].position;  // the driver is put half-way between these two points
        // Driver positions have eight more fractional bits than checkpoints. The middle is (at +
        // next) / 2 * 256, which is the sum times 128.
        driver.position = {(at.x + next.x) * 128, (at.y + next.y) * 128, (at.z + next.z) * 128};
        Race_UpdateLapsAndPlaces(game);
    };
    driveTo(last);
    driveTo(0);  // crosses the line from the grid, which is no lap
    EXPECT_EQ(driver.lapIndex, 0);
    driveTo(last);  // backwards across the line
    // This crossing makes up for the one backwards, so the count stays at 0.
    driveTo(0);
    EXPECT_EQ(driver.lapIndex, 0);
    for (int lap = 1; lap <= 9; ++lap) {
        // Each lap takes 100 longer than the one before, so a time stored under the wrong lap
        // would be noticed. The clock reads 100, 300, 600 and so on above its first value.
        game.raceClock += 100 * lap;
        for (u32 point = 1; point <= last; ++point) driveTo(point);
        driveTo(0);
        EXPECT_EQ(driver.lapIndex, lap);
        EXPECT_EQ(LapTimes_Get(lap - 1, seat), 100 * lap);
        // The popup appears when eight of the nine laps are done, and it is still there at the
        // finish, since no frames pass in between.
        EXPECT_EQ(game.race.lapPopupFrames[seat] > 0, lap >= 8) << "the last lap is announced";
    }
    EXPECT_TRUE(driver.kartFlags & KartFlag::Finished);
    EXPECT_EQ(driver.rank, 0);
    EXPECT_TRUE(game.gameMode & GameMode::RaceOver);
}

TEST(RaceLaps, OnlyTheWayRoundCounts) {
    for (const int seat : {0, 1}) driveLaps(seat);
}

TEST(RaceLaps, OfTwoWhoComeInTogetherTheFartherIsFirst) {
    const Start start(GameMode::Arcade);
    GameState& game = Game();
    game.startCountdown = 0;
    game.lapCount = 1;
    const Checkpoint* const points = Level_Part(game.level, game.level->checkpoints, game.level->checkpointCount);
    const auto put = [&](Driver& driver, u32 point, i32 percent) {  // percent: of the way to the next point
        const SVec3 &at = points[point].position, &next = points[points[point].next].position;
        // The factor 256 converts to driver positions as above. With 16-bit coordinates, 32768 *
        // 100 * 256 still fits in 32 bits.
        const auto between = [percent](i32 a, i32 b) { return (a * (100 - percent) + b * percent) * 256 / 100; };
        driver.quadUnder = nullptr;
        driver.quadZone = driver.lastCheckpoint = u8(point);
        driver.position = {between(at.x, next.x), between(at.y, next.y), between(at.z, next.z)};
        // Without this flag the coming crossing counts as a lap, and with a single lap it ends the
        // race.
        driver.kartFlags &= ~KartFlag::BehindLine;
    };
    // `near` has the lower seat, so an order by seat would put it first. Both cross in the same
    // update, and the 6 percent must beat the 2.
    Driver &near = *game.drivers[0], &far = *game.drivers[1];
    for (Driver* const driver : {&near, &far}) put(*driver, game.level->checkpointCount - 1, 90);
    // Places both before the line, so that the next update sees them cross it.
    Race_UpdateLapsAndPlaces(game);
    put(near, 0, 2);
    put(far, 0, 6);
    Race_UpdateLapsAndPlaces(game);
    EXPECT_EQ(far.rank, 0);
    EXPECT_EQ(near.rank, 1);
}

// The result is 1 for a recorded race, 2 for a lap only and 0 for a refusal. The request gives the
// id and the revision as hexadecimal text, which is turned into bytes and a number.
TEST(RecordingIdentity, ARestoredBossRaceKeepsItsOwn) {
    FreshGame game(1, 5, GameMode::BossRace);
    RestoredRaceRequest& request = RestoredRequest();
    request = {5, RestoredRace::Recorded, "00112233-4455-6677-8899-aabbccddeeff", "0000AB12", 0, 0};
    EXPECT_EQ(Race_ComputeRecordingIdentity(Game()), 1);
    EXPECT_EQ(Race_RecordingIdentity().uuid[15], 0xFF);
    EXPECT_EQ(Race_RecordingIdentity().revision, 0xAB12u);

    // A refusal must also clear `valid`, or the identity computed before would still be taken for
    // this race's.
    const auto refuses = [&] { return Race_ComputeRecordingIdentity(Game()) == 0 && !Race_RecordingIdentity().valid; };
    request.revision[3] = 'x';
    EXPECT_TRUE(refuses());
    // The digit is put back before the next field is changed, so that each refusal has a single
    // cause.
    request.revision[3] = '0', request.stale = 1;
    EXPECT_TRUE(refuses());
    request.stale = 0, request.level = 6;
    EXPECT_TRUE(refuses()) << "that of another level";
    request = {5, RestoredRace::LapOnly, "", "", 0, 0};
    EXPECT_EQ(Race_ComputeRecordingIdentity(Game()), 2);
    RestoredRequest_Clear();
    EXPECT_TRUE(refuses());
}
