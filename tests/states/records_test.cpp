/*
 * Finishes made-up races and checks which times, names and ghosts are kept, and where. The fast
 * class keeps them in files under "records", the classic class with the progress on the memory
 * card. Most tests go through finish(), which sets up a driver, lap times and a ghost's tape
 * before it reports the end of the race. Putting back old game data and calling
 * Records_FollowState plays the part of a loaded state.
 */
#include "core/ids/game_mode.h"
#include "core/settings.h"
#include "game/asks/records.h"
#include "game/engine/cards/card_driver.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/lap_times.h"
#include "game/world/race/race_end.h"
#include "states/records.h"
#include "tests/support/fresh_game.h"
#include "tests/support/work_folder.h"

#include <gtest/gtest.h>
#include <utility>

using namespace ids;

namespace {
class BestTimes : public testing::Test {
protected:
    // `folder` and `game` are already set up when this body runs, so the settings here apply to
    // the fresh game.
    BestTimes() {
        g_settings.speedClass = 1;
        Game().lapCount = 3;
        MemCard_Start();
    }
    // The settings are global, and other tests expect the classic class.
    ~BestTimes() override { g_settings.speedClass = 0; }

    // Ends a time trial with the race time `time`. The laps are `lap`, `lap` + 1 and `lap` + 2, so
    // `lap` itself is the best one. They need not add up to `time`.
    void finish(i32 time, i32 lap) {
        Driver& driver = *static_cast<Driver*>(AllocMem(sizeof(Driver)));
        std::memset(static_cast<void*>(&driver), 0, sizeof driver);
        driver.raceTime = time;
        Game().drivers[0] = &driver;
        Game().race.recordsResult = 0;
        for (i32 i = 0; i < 3; ++i) LapTimes_Set(i, lap + i, 0);
        // The table must be chosen before the finish is reported, because the new time is entered
        // into the current one.
        Records_SelectCurrentTable();
        GhostTape& tape = *static_cast<GhostTape*>(AllocMem(GhostTapeSize));
        std::memset(static_cast<void*>(&tape), 0, GhostTapeSize);
        tape = {-4, 60, i16(Game().levelId), Globals().characterIds[0], 0, 0, time, {}};
        // The tape carries the same track, character and time as the race, as a real recording
        // would.
        Ghost_Recorder().tape = &tape;
        Records_OnRaceFinish();
    }

    WorkFolder folder;
    FreshGame game{1, Level::MarlinBay, GameMode::TimeTrial};
};
}  // namespace

TEST_F(BestTimes, TimesAndGhostOfTheFastClassAreKeptInFiles) {
    Ghost_PrepareBuffer();
    EXPECT_FALSE(Game().savedGhostLoaded);
    Globals().characterIds[0] = 4;
    finish(200000, 60000);
    // Places count from 1.
    EXPECT_EQ(Game().race.newTimePlace, 1);
    EXPECT_EQ(Game().race.newBestLap, 60000);
    std::strcpy(Game().profileName, "ANNE");
    Records_NameNewEntries(Game().profileName);
    EXPECT_STREQ(Globals().currentRecords->time[0].name, "ANNE");
    EXPECT_EQ(Records_RetailTableForTrack(Level::MarlinBay).time[0].time, 200000) << "and again after each of the next races";
    finish(210000, 70000);
    EXPECT_EQ(Game().race.newTimePlace, 2);
    EXPECT_FALSE(Game().race.recordsResult & RecordResult::BestLap);
    finish(200000, 70000);
    EXPECT_EQ(Game().race.newTimePlace, 2) << "an equal time comes second";
    finish(230000, 80000);

    const RecordTable& table = Records_RetailTableForTrack(Level::MarlinBay);
    // The four races came in as 200000, 210000, 200000 and 230000. The table is sorted, and its
    // best lap is still that of the first race.
    EXPECT_EQ((std::array{table.bestLap.time, table.time[0].time, table.time[1].time, table.time[2].time, table.time[3].time}),
              (std::array{60000, 200000, 200000, 210000, 230000}));
    EXPECT_EQ(table.time[0].character, 4);
    Ghost_PrepareBuffer();
    EXPECT_TRUE(Game().savedGhostLoaded);
    EXPECT_EQ(Globals().ghostLoadBuffer->raceTime, 200000) << "the slower runs did not replace it";
    Globals().characterIds[0] = 5;
    // 190000 beats the ghost of 200000, and the new one is in the buffer at once, without another
    // Ghost_PrepareBuffer.
    finish(190000, 70000);
    EXPECT_EQ(Globals().ghostLoadBuffer->raceTime, 190000);
    EXPECT_EQ(Globals().characterIds[1], 5) << "the new ghost's racer";

    std::filesystem::remove_all("records");
    Records_FollowState(Game());
    // 575040 is 599 * 960, the time in a table without records. The files are gone, so the times
    // still in memory must go as well.
    EXPECT_EQ(Records_RetailTableForTrack(Level::MarlinBay).time[0].time, 575040) << "a saved game that is loaded finds what the files hold now";
}

// A state from the middle of a race brings back the opponent of that race, or none.
TEST_F(BestTimes, TheFastestGhostStaysWhenTheSameRaceIsDrivenAgainFromAState) {
    // Loads the ghost anew, so the answer is what was stored and not what the last race left in
    // the buffer. 0 means that there is none.
    const auto savedTime = [] {
        Ghost_PrepareBuffer();
        return Game().savedGhostLoaded ? Globals().ghostLoadBuffer->raceTime : 0;
    };
    Ghost_PrepareBuffer();
    finish(190000, 60000);
    // A state without an opponent's ghost is imitated by clearing this flag. The stored 190000
    // must still be compared, or the slower 200000 would replace it.
    Game().savedGhostLoaded = 0;
    finish(200000, 70000);
    EXPECT_EQ(savedTime(), 190000);
    Game().savedGhostLoaded = 0;
    finish(180000, 50000);
    EXPECT_EQ(savedTime(), 180000);
}

TEST_F(BestTimes, ANameTypedAfterAQuickLoadIsNotGivenToAFasterTimeDrivenSince) {
    finish(200000, 60000);
    const RunningRace saved = Game().race;
    // finish() makes a new driver each time, so the one of the first race has to be put back along
    // with its race data.
    Driver* const player = Game().drivers[0];
    finish(190000, 50000);
    Records_NameNewEntries("BERT");
    Game().race = saved;
    Game().drivers[0] = player;
    Records_FollowState(Game());
    // This name belongs to the race of 200000, which was first when it was saved. The race of
    // 190000 has since pushed it to second place and taken the best lap, so only the second row
    // may get the name.
    Records_NameNewEntries("ANNE");
    const RecordTable& table = Records_RetailTableForTrack(Level::MarlinBay);
    EXPECT_STREQ(table.bestLap.name, "BERT");
    EXPECT_STREQ(table.time[0].name, "BERT");
    EXPECT_STREQ(table.time[1].name, "ANNE");
}

TEST_F(BestTimes, ClassicTimesAreSavedWithTheAdventuresAndGhostsBesideThem) {
    // The card does its work in steps, one per update, so a store or load is finished only after
    // several of them.
    const auto frames = [] {
        for (int i = 0; i < 8; ++i) MemCard_Update();
    };
    g_settings.speedClass = 0;
    frames();
    finish(100000, 30000);
    EXPECT_EQ(Game().race.newTimePlace, 1);
    EXPECT_TRUE(Progress_Records().track[Level::MarlinBay].flags & 1) << "faster than the track's target";
    frames();
    frames();
    EXPECT_FALSE(std::filesystem::exists("records"));
    Ghost_PrepareBuffer();
    EXPECT_TRUE(Game().savedGhostLoaded);
    EXPECT_EQ(Globals().ghostLoadBuffer->raceTime, 100000);
    const auto addGhost = [&](i16 character, i32 time) {
        Globals().characterIds[0] = character;
        Game().savedGhostLoaded = 0;  // without an opponent's ghost, a slower ghost is stored, too
        finish(time, 30000);
        frames();
        frames();
    };
    addGhost(2, 90000);
    addGhost(1, 95000);
    addGhost(3, 110000);
    EXPECT_EQ(MemCard_ListGhosts(0).size(), 4u);

    // The list of ghosts is shown in the main menu for the chosen track, so the level is changed
    // for this check and put back afterwards.
    const i32 level = std::exchange(Game().levelId, i32(Level::MainMenu));
    Game().chosenLevel = Level::MarlinBay;
    Card_State().listedCount = 1;
    Records_FollowState(Game());
    EXPECT_EQ(Card_State().listedCount, 4) << "a state saved at the list of ghosts, before the last three were driven";
    Game().levelId = level;

    // The ghosts were stored as 100000, 90000, 95000 and 110000, so neither the first nor the last
    // is the right one.
    Ghost_PrepareBuffer();
    EXPECT_EQ(Globals().ghostLoadBuffer->raceTime, 90000) << "the fastest, wherever it stands";
    // Empties the progress in memory, so the time checked below can only have come from the card.
    Progress_Records() = {};
    MemCard_Start();
    frames();
    EXPECT_EQ(Progress_Records().track[Level::MarlinBay].normal.time[0].time, 90000);
}

TEST_F(BestTimes, ALostRelicRaceIsNoneEvenWithAllCrates) {
    g_settings.speedClass = 0;
    Progress_InitRecordTables(Progress_Records());
    Game().gameMode = GameMode::Adventure | GameMode::Relic;
    Driver& driver = *static_cast<Driver*>(AllocMem(sizeof(Driver)));
    std::memset(static_cast<void*>(&driver), 0, sizeof driver);
    Game().drivers[0] = &driver;
    // All ten crates are broken, which would earn the bonus if the race were won.
    Game().race.timeCrateCount = driver.cratesBroken = 10;
    Records_SelectCurrentTable();
    Race_Lose(Game());
    ASSERT_TRUE(Game().gameMode & GameMode::RaceOver);
    EXPECT_EQ(Game().race.newTimePlace, 0);
    EXPECT_EQ(Progress_Records().track[Level::MarlinBay].relic.time[0].time, 599 * 960);
    // 100 seconds at 960 ticks each. The bonus for all crates takes off ten, so 90 * 960 is
    // entered.
    driver.raceTime = 100 * 960;
    Game().race.recordsResult = 0;
    Records_OnRaceFinish();
    EXPECT_EQ(Progress_Records().track[Level::MarlinBay].relic.time[0].time, 90 * 960) << "a won one has them";
}

TEST_F(BestTimes, ADemoLeavesNone) {
    // The fast class is set and the race is a valid record, so without the demo flag this finish
    // would write files.
    Game().demoMode = 1;
    finish(100000, 30000);
    EXPECT_FALSE(std::filesystem::exists("records"));
}
