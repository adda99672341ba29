// The tracker, the travel menu and the doors of a seed in the real program.
#include "core/ids/item.h"
#include "core/ids/location.h"
#include "tests/support/seed_play.h"

#include <algorithm>
#include <gtest/gtest.h>

using namespace ids;

namespace {
// Only a generous limit for the exit frame: four races get 4000 * (4 + 1) = 20000 frames, after
// which a run that is stuck ends too.
constexpr int FramesOfRace = 4000;

class Tracker : public SeedPlay {
protected:
    // Hides SeedPlay::run, so that the tests of this fixture all start in the same mode and level.
    ProgramEnd run(std::vector<std::string> variables) {
        variables.insert(variables.end(), {"VEK_DEV_MODE=adv", "VEK_DEV_RACE=26"});
        return SeedPlay::run(variables);
    }
};

struct SeedCase {
    const char* name;
    seed::Switches switches;
    int races;  // number of races after which the goal must be reached
};
class FollowedTracker : public Tracker, public testing::WithParamInterface<SeedCase> {};

// Builds the button script for `races` races. The first block waits 1500 frames in the hub, and
// the loop adds races - 1 blocks that wait 150. For 4 races that is one long block and three short
// ones, then a last press of Z in the hub.
std::string followTracker(int races) {
    const std::string race = ":X,results+60:X,120:X,180:X,240:X,";
    std::string script = "VEK_DEV_PAD=hub+1500:Z,1530:S,1560:X,1590" + race;
    while (--races > 0) script += "hub+150:Z,180:S,210:X,240" + race;
    return script + "hub+100:Z";
}
}  // namespace

TEST_P(FollowedTracker, LeadsToTheGoal) {
    seat(GetParam().switches);
    run({followTracker(GetParam().races), "VEK_DEV_AUTOPILOT=4", "VEK_DEV_BOT_SPEED=40", "VEK_DEV_NO_PICTURES=1",
         "VEK_DEV_EXIT_FRAME=" + std::to_string(FramesOfRace * (GetParam().races + 1))});
    EXPECT_GT(timesGoalWasTold(), 0) << room.slot(1).checked.size() << " of " << made.checks.size() << " checks\n" << log();
}
// The last number of each case is its races. The names become part of the test names, so they may
// hold only letters, digits and underscores.
INSTANTIATE_TEST_SUITE_P(
    SmallSeeds, FollowedTracker,
    testing::Values(SeedCase{"Races", {.tracks = 3, .modes = seed::Trophy, .padRules = seed::PadRules::Randomized, .padClient = true}, 4},
                    SeedCase{"Relics", {.tracks = 2, .modes = seed::Trophy | seed::Relic, .arenas = 1, .padClient = true}, 6},
                    SeedCase{"Bosses", {.tracks = 4, .modes = seed::Trophy, .bosses = seed::Bosses{.zyroxGoal = 3, .required = 1}, .padClient = true}, 9}),
    [](const auto& info) { return std::string(info.param.name); });

TEST_F(Tracker, TheTravelMenuLeadsToTheHubOfTheKeysAndNoFurther) {
    seat({.tracks = 3, .modes = seed::Trophy});
    // One Key is enough for the first trip in the script below but not for the second.
    room.slot(1).items = {{.item = Items::id(Items::Key), .location = -1, .player = 1, .flags = 1}};
    const ProgramEnd end = run(
        {"VEK_DEV_PAD=hub+1500:Z,1530:D,1540:D,1550:D,1570:X,1600:D,1610:D,1620:D,1640:X,1680:X,1710:D,1720:D,1740:X,hub+200:U", "VEK_DEV_EXIT_FRAME=2600"});
    EXPECT_EQ(end.status, 0) << end.err;
    EXPECT_FALSE(end.complained("[AP TRAVEL] begins: hub=3")) << "it asks for two Keys";
    EXPECT_TRUE(end.complained("[AP TRAVEL] arrived: hub=2")) << end.err;
    // The log and the loads number the hubs differently: the trip that arrives at hub=2 is the one
    // load of hub3.
    EXPECT_EQ(end.loads("hub3"), 1);
}

TEST_F(Tracker, AKeyOpensADoorThatTheRoomRemembers) {
    seat({.tracks = 3, .modes = seed::Trophy});
    room.slot(1).items = {{.item = Items::id(Items::Key), .location = -1, .player = 1, .flags = 1}};
    run({"VEK_DEV_ROUTE=-11520,7800,0;-11520,11520,0", "VEK_DEV_NO_PICTURES=1", "VEK_DEV_EXIT_FRAME=1100"});
    // Compares only the beginning of the key, so the rest of it may vary.
    const auto isDoorRecord = [](const auto& record) { return record.first.starts_with("vek_doors_v1") && record.second == 1; };
    EXPECT_TRUE(std::ranges::any_of(room.storage, isDoorRecord)) << log();
}

// Changes the racer, travels to another hub, and changes the racer back.
TEST_F(Tracker, TripsAndSwapsLeaveEachOtherAlone) {
    seat({.tracks = 3, .modes = seed::Trophy});
    room.slot(1).items = {{.item = Items::id(Items::Key), .location = -1, .player = 1, .flags = 1}};
    // `swap` ends right after the colon, so the caller adds the direction: R changes the racer and
    // L changes it back.
    const std::string swap = "pause+10:D,20:D,30:D,40:D,50:X,picker+20:", trip = "pause+10:D,20:D,30:D,50:X,80:D,90:D,110:X";
    const ProgramEnd end =
        run({"VEK_DEV_PAD=hub+1500:Z," + swap + "R,40:X,load+1:U,hub+90:Z," + trip + ",load+1:U,hub+90:Z," + swap + "L,40:X,load+1:U,hub+60:U",
             "VEK_DEV_NO_PICTURES=1", "VEK_DEV_EXIT_FRAME=3750"});
    EXPECT_EQ(end.status, 0) << end.err << end.out;
    EXPECT_TRUE(end.complained("[AP TRAVEL] arrived: hub=2")) << end.err;
    // The start and the first swap each load hub2. The trip and the second swap each load hub3.
    EXPECT_EQ(end.loads("hub2"), 2);
    EXPECT_EQ(end.loads("hub3"), 2);
    // One step right and one step left must end at the racer with number 0 again.
    EXPECT_EQ(room.storage["vek_character_Player"], 0) << log();
}
