// Races of a seed in the real program.
#include "core/ids/item.h"
#include "core/ids/location.h"
#include "core/ids/progress.h"
#include "tests/ap/contract/seed_files.h"
#include "tests/ap/contract/seed_room.h"
#include "tests/support/made_tracks.h"
#include "tests/support/saved_adventure.h"
#include "tests/support/seed_play.h"

#include <filesystem>
#include <gtest/gtest.h>

using namespace ids;

namespace {
// Starts the real program against a scripted room, lets its autopilot race, and compares the
// checks and goals that reach the room with those the seed should give. A test seats a player, may
// give items, calls run(), and then reads the room or the log. The room outlives a run while the
// server does not, so a second run() acts as a restart with the same items and checks. The fixture
// for custom tracks seats the player with a plan that points to a package made on the spot, and
// the parameterized fixtures repeat one test over a table of cases.
class SeedRaces : public SeedPlay {
protected:
    // Counts on the Gems having consecutive numbers: colour 4 gives the item RedGem + 4.
    void giveGems() {
        for (int colour = 0; colour < 5; ++colour) give(Items::id(Items::RedGem + colour), 1);
    }
    void check(i64 location) {  // marks the location as checked, as if in an earlier session
        // Both sets change together, so the location is never missing and checked at once.
        room.slot(1).missing.erase(location);
        room.slot(1).checked.insert(location);
    }
    ProgramEnd run(std::vector<std::string> variables) {
        // The server lives for this call only, but works on the fixture's room, so what the
        // program sends can be read after the return. As each run has a new server, the save must
        // be bound to its address before the program starts.
        ScriptedServer server(room);
        join(server);
        Adventure_BindRoom(play, server.address(), "Player");  // tests that load the save in the menus then join this room, too
        const std::string always[] = {"VEK_DEV_LAPS=1", "VEK_DEV_AUTOPILOT=1", "VEK_DEV_BOT_SPEED=40", "VEK_DEV_NO_PICTURES=1"};
        // The list is a copy, so the shared settings can go in front without changing constants
        // such as ToTheHub. An entry of the same name from a test, like VEK_DEV_AUTOPILOT=4 in
        // SeedPads, comes after them.
        variables.insert(variables.begin(), std::begin(always), std::end(always));
        return play.play(variables);
    }
};
constexpr const char* Results = "VEK_DEV_PAD=1100:X,1160:X,1220:X";
// Has neither a route nor pad presses, so a goal that is told in this run comes from what was won
// and given before it.
const std::vector<std::string> ToTheHub = {"VEK_DEV_MODE=adv", "VEK_DEV_RACE=26", "VEK_DEV_EXIT_FRAME=400"};

struct GoalCase {
    seed::Bosses bosses;
    std::vector<i64> wins;    // locations of boss races that were won earlier
    int bossesWon, finalWon;  // bits for these wins, as the room has stored them
};

// The name becomes the end of the test's name, so it must be unique and made of letters, digits or
// underscores. The checks are compared as a whole set: one too many fails just like a missing one.
struct PadCase {
    const char *name, *route;  // route: to a pad or the boss garage of the hub
    seed::Switches switches;
    std::set<i64> checks;
};
class SeedPads : public SeedRaces, public testing::WithParamInterface<PadCase> {};

class SeedGoal : public SeedRaces, public testing::WithParamInterface<GoalCase> {};
}  // namespace

TEST_F(SeedRaces, AWonRaceSendsItsCheckAlsoWhenAnItemHasSetItsReward) {
    seat({.tracks = 18, .modes = seed::EveryMode, .podiumRungs = 31});
    // The items come before the race, so its Trophy reward can already be set when the race is
    // won. The check must then follow from the win and not from a change of the reward.
    give(Items::id(Items::Trophy), 16);
    const ProgramEnd end = run({"VEK_DEV_MODE=adv", "VEK_DEV_RACE=0", Results, "VEK_DEV_EXIT_FRAME=1500"});
    EXPECT_EQ(end.status, 0) << end.err;
    std::set<i64> expected = {Loc::trophy(7)};
    // The switch podiumRungs = 31 has the five lowest bits set (1+2+4+8+16), and the loop expects
    // one check for each of these rungs.
    for (int rung = 0; rung < 5; ++rung) expected.insert(Loc::podium(7, rung));
    EXPECT_EQ(room.slot(1).checked, expected);
}

TEST_F(SeedRaces, AStateOfAHubGoesOnInItsRoomOnly) {
    seat({.tracks = 18, .modes = seed::EveryMode});
    seed::Seat(room, made, seed::Place(made), 2, "Other");
    // Items for another player look like boxes on the pads. The models of these boxes aren't part of a saved state.
    for (auto& [location, item] : room.placed) item.player = 2;
    // This run only makes the state, at frame 350, which the two later runs try to load.
    run({"VEK_DEV_MODE=adv", "VEK_DEV_RACE=26", "VEK_DEV_SAVE_STATE=350", "VEK_DEV_EXIT_FRAME=400"});
    const std::vector<std::string> load = {"VEK_DEV_MODE=adv", "VEK_DEV_RACE=26", "VEK_DEV_LOAD_STATE=350", "VEK_DEV_LAPS=1", "VEK_DEV_EXIT_FRAME=400"};
    const ProgramEnd inRoom = run(load);
    EXPECT_EQ(inRoom.status, 0) << inRoom.err;
    EXPECT_TRUE(inRoom.said("[VEK State] loaded quick state")) << inRoom.out;
    // From here on no server runs, because play.play() is called directly. It also skips the
    // shared settings of run(), which is why the list repeats VEK_DEV_LAPS=1. The same state must
    // now be refused.
    play.stage(nlohmann::json::object());
    EXPECT_TRUE(play.play(load).said("quick state belongs to a different race"));
}

TEST_F(SeedRaces, AnAdventureKeepsWhatWasWonInItBeforeItsPlayerJoinedTheRoom) {
    seat(seed::Smallest());
    Adventure_Save(play);
    give(Items::id(Items::Trophy), 1);
    // No VEK_DEV_MODE is set, so the program begins in the menus and the presses choose the
    // adventure that was saved above. The route then drives through two points before the exit at
    // frame 1020.
    run({"VEK_DEV_PAD=30:X:3,60:X:3,90:X:3,110:X:3", "VEK_DEV_ROUTE=-13048,7308,1500;-10248,4608,0", "VEK_DEV_EXIT_FRAME=1020"});
    EXPECT_NE(log().find("cleared unbacked reward bit 94"), std::string::npos) << "the room has given no Key";
    const AdventureProfile saved = Adventure_Read(play);
    // A Key without an item of the room behind it is cleared, but the boss win from before joining
    // has to stay in the save.
    EXPECT_TRUE(Adventure_Has(saved, RewardBit::HubBoss0));
    EXPECT_TRUE(Adventure_Has(saved, RewardBit::Trophy0 + 15)) << "it was saved with what the room had given";
}

TEST_F(SeedRaces, ABeatenZyroxIsACheckAndCountsForTheGoalAfterARestart) {
    seat({.tracks = 18, .modes = seed::EveryMode, .bosses = seed::Bosses{.zyroxGoal = 1}});
    const ProgramEnd end = run({"VEK_DEV_MODE=boss", "VEK_DEV_RACE=13", "VEK_DEV_PAD=1450:X,1500:X,1560:X,1620:X", "VEK_DEV_EXIT_FRAME=1700"});
    EXPECT_EQ(end.status, 0) << end.err;
    EXPECT_TRUE(room.slot(1).checked.contains(Loc::boss(4))) << log();
    EXPECT_EQ(timesGoalWasTold(), 0) << "the Gems are missing";
    giveGems();
    // Nothing is raced in this second run. The win over the boss must therefore have outlived the
    // first program, and the Gems are the last thing the goal waited for.
    run(ToTheHub);
    EXPECT_EQ(timesGoalWasTold(), 1) << log();
}

TEST_P(SeedGoal, IsToldWithTheLastThingThatItAsksForAlsoAfterARestart) {
    seat({.tracks = 18, .modes = seed::EveryMode, .bosses = GetParam().bosses});
    // An earlier win is put into the room twice: as a checked location here, and as bits in the
    // room's storage below.
    for (const i64 win : GetParam().wins) check(win);
    room.storage["vek_boss_won_v1:6:seed-1:0:1"] = GetParam().bossesWon;
    room.storage["vek_zyrox_final_won_v1:6:seed-1:0:1"] = GetParam().finalWon;
    // A run without the Gems comes first, to show that the wins alone don't tell the goal. The
    // second run differs only by the Gems.
    run(ToTheHub);
    EXPECT_EQ(timesGoalWasTold(), 0) << "the Gems are missing\n" << log();
    giveGems();
    run(ToTheHub);
    EXPECT_EQ(timesGoalWasTold(), 1) << log();
}
// The first case asks for four bosses, and 0x0F holds one bit for each of the wins 0 to 3. In the
// second, the two wins are split: 0x10 is stored with the bosses and 0x40 with the final wins.
INSTANTIATE_TEST_SUITE_P(EachMode, SeedGoal,
                         testing::Values(GoalCase{{.zyroxGoal = 0, .required = 4}, {Loc::boss(0), Loc::boss(1), Loc::boss(2), Loc::boss(3)}, 0x0F, 0},
                                         GoalCase{{.zyroxGoal = 2}, {Loc::boss(4), Loc::boss(5)}, 0x10, 0x40}));

class SeedOnCustomTrack : public SeedRaces {
protected:
    // The initializer uses play of the base class, which is constructed before this member.
    std::string packages = play / "assets/tracks/packages";

    // The order matters: the package is written to disk, the plan gets the report of the made
    // track, the laps are cut to one in both the package and its track entries, and only then are
    // the items placed and the player seated. A later change of the plan would come after the room
    // was set up from it.
    void seatTrack(const seed::Switches& switches) {
        play.runCommand({Places_Program("testdisc").string(), "--packages", packages});
        made = seed::Make(switches);
        seed::UseFiles(made, 0, MadeTracks()[0]->report);
        made.plan()["packages"][0]["laps"] = 1;
        for (nlohmann::json& track : made.plan()["tracks"])
            if (track["origin"] == "custom") track["laps"] = 1;
        seed::Seat(room, made, seed::Place(made));
    }
    void seatTrack(u32 mode) { seatTrack({.tracks = 0, .customTracks = 1, .modes = mode}); }
    // Drives from the hub to one pad and through its race. The presses go by frame and not by
    // scene, so they cover the whole time in which the race or its results may be on the screen.
    ProgramEnd enterPad(std::vector<std::string> variables = {}) {
        std::string presses = "VEK_DEV_PAD=700:X";
        // Adds 750, 800 and so on up to 3750, which leaves 250 frames without a press before the
        // exit at 4000.
        for (int frame = 750; frame < 3800; frame += 50) presses += ',' + std::to_string(frame) + ":X";
        variables.insert(variables.end(), {"VEK_DEV_MODE=adv", "VEK_DEV_RACE=26", "VEK_DEV_ROUTE=-3748,6108,500", presses, "VEK_DEV_EXIT_FRAME=4000"});
        return run(variables);
    }
};

struct CustomCase {
    u32 mode;
    std::set<i64> checks;
};
class SeedModesOnCustomTrack : public SeedOnCustomTrack, public testing::WithParamInterface<CustomCase> {};

TEST_P(SeedModesOnCustomTrack, AreChecks) {
    seatTrack(GetParam().mode);
    const ProgramEnd end = enterPad();
    EXPECT_EQ(end.status, 0) << end.err;
    // Shows that the pad really led to the custom track; the checks alone wouldn't tell which
    // level was driven.
    EXPECT_GE(end.loads("custom"), 1) << end.out;
    EXPECT_NE(log().find("[CustomTracks] race over after"), std::string::npos) << log();
    EXPECT_EQ(room.slot(1).checked, GetParam().checks) << log();
}
// One relic race must send three checks. In customRelic the second argument counts them, while in
// Loc::relic, used by the pads below, it is the first.
INSTANTIATE_TEST_SUITE_P(EachMode, SeedModesOnCustomTrack,
                         testing::Values(CustomCase{seed::Trophy, {Loc::customWin(1)}},
                                         CustomCase{seed::Relic, {Loc::customRelic(1, 0), Loc::customRelic(1, 1), Loc::customRelic(1, 2)}}));

TEST_F(SeedOnCustomTrack, AQuickLoadBringsTheRaceBackAndItsCheckIsSentOnce) {
    seatTrack(seed::Trophy);
    // The state is taken at frame 1300 and loaded at 1700, so a part of the race is driven twice.
    const ProgramEnd end = enterPad({"VEK_DEV_SAVE_STATE=1300", "VEK_DEV_LOAD_STATE=1700"});
    EXPECT_TRUE(end.said("[VEK State] loaded quick state")) << end.out;
    EXPECT_EQ(room.slot(1).checked, std::set<i64>{Loc::customWin(1)}) << log();
    // The set of checks would look the same if the check had been sent twice, so its count is
    // compared too.
    EXPECT_EQ(room.checkCount[Loc::customWin(1)], 1);
}

TEST_F(SeedOnCustomTrack, ABossWaitsThere) {
    seatTrack({.tracks = 18, .customTracks = 1, .modes = seed::EveryMode, .bosses = seed::Bosses{.trackShuffle = true}});
    constexpr int Garage = 2;
    give(Items::id(Items::Trophy), 16);
    give(Items::id(Items::Key), 4);
    // The same presses as in enterPad(), which can't be used here because it starts in level 26
    // and brings its own route.
    std::string presses = "VEK_DEV_PAD=700:X";
    for (int frame = 750; frame < 3800; frame += 50) presses += ',' + std::to_string(frame) + ":X";
    const ProgramEnd end = run({"VEK_DEV_MODE=adv", "VEK_DEV_RACE=28", "VEK_DEV_ROUTE=-13892,-9216,500", presses, "VEK_DEV_EXIT_FRAME=4000"});
    EXPECT_EQ(end.status, 0) << end.err;
    EXPECT_GE(end.loads("custom"), 1) << end.out;
    // The local variable hides the method log() from its own initializer on, so the call needs
    // this->.
    const std::string log = this->log();
    EXPECT_TRUE(room.slot(1).checked.contains(Loc::boss(Garage))) << log;
    EXPECT_NE(log.find("boss race on a custom venue: no AP boxes"), log.npos) << log;
}

TEST_F(SeedOnCustomTrack, BoxesTakeThePlacesOfItsCrates) {
    seatTrack({.tracks = 0, .customTracks = 1, .modes = seed::Trophy, .boxes = 6});
    const ProgramEnd end = enterPad();
    EXPECT_EQ(end.status, 0) << end.err;
    const std::string log = this->log();
    EXPECT_NE(log.find("6 of 6 Item Box(es) standing on its weapon crates"), log.npos) << log;
    int taken = 0;
    for (int box = 0; box < 6; ++box) taken += int(room.slot(1).checked.count(Loc::customBox(1, box)));
    // How many boxes the autopilot hits in its single lap isn't fixed, so one is enough.
    EXPECT_GT(taken, 0) << log;
}

TEST_F(SeedOnCustomTrack, WithoutItsPackageThePadStaysClosed) {
    seatTrack(seed::Trophy);
    // The package goes only after seating, so the seed still asks for a track whose files are
    // gone.
    std::filesystem::remove_all(packages);
    const ProgramEnd end = enterPad();
    EXPECT_EQ(end.status, 0) << end.err;
    EXPECT_EQ(end.loads("custom") + end.loads("drains"), 0) << end.out;
    EXPECT_NE(log().find("can't be raced: it is not installed"), std::string::npos) << log();
}

TEST_P(SeedPads, LeadToTheRaceOfTheSeedAndItsChecks) {
    const PadCase& c = GetParam();
    seat(c.switches);
    give(Items::id(Items::Trophy), 16);  // some cases enter a boss garage that requires Trophies
    // These presses are tied to scenes instead of frames, so that a single race and a cup of
    // several can share them. The program ends when they are done, without an exit frame.
    constexpr const char* ThereAndBack = "VEK_DEV_PAD=race+1:U,hub+30:U,menu*50:X,start*50:X,results*50:X,scene*50:X";
    const char* const driver = c.switches.modes == seed::Relic ? "VEK_DEV_AUTOPILOT=4" : "VEK_DEV_AUTOPILOT=1";  // platinum needs a good one
    const ProgramEnd end = run({"VEK_DEV_MODE=adv", "VEK_DEV_RACE=26", c.route, ThereAndBack, "VEK_DEV_EXIT_AFTER_PAD=1", driver});
    EXPECT_EQ(end.status, 0) << end.err;
    // Equality also proves that the pad didn't start a race of another kind, which would send
    // other checks.
    EXPECT_EQ(room.slot(1).checked, c.checks) << log();
    EXPECT_EQ(end.loads("hub2"), 2) << "before the race and after it";
}
// RelicRace, Challenge and GemCup drive to the same pad, and only the switches change what waits
// there. With shortCups, the two cup pads expect two legs each. BossCup must send the boss check
// alone, without checks for its legs.
INSTANTIATE_TEST_SUITE_P(
    EveryKind, SeedPads,
    testing::Values(
        PadCase{"Cup",
                "VEK_DEV_ROUTE=-3748,3108,500",
                {.tracks = 1, .modes = seed::Trophy, .gemCups = 5, .poolCups = 8, .shortCups = true, .cupSweeps = true},
                {Loc::cupLeg(11), Loc::cupLeg(12), Loc::cupWin(1), Loc::cupSweep(1)}},
        PadCase{"Arena", "VEK_DEV_ROUTE=-3748,1108,500", {.tracks = 1, .arenas = 7}, {Loc::Arenas[5].win}},
        PadCase{"RelicRace", "VEK_DEV_ROUTE=-3748,6108,500", {.tracks = 1, .modes = seed::Relic}, {Loc::relic(0, 0), Loc::relic(1, 0), Loc::relic(2, 0)}},
        PadCase{"Challenge", "VEK_DEV_ROUTE=-3748,6108,500", {.tracks = 1, .modes = seed::Vek}, {Loc::token(0)}},
        PadCase{"GemCup",
                "VEK_DEV_ROUTE=-3748,6108,500",
                {.tracks = 0, .gemCups = 5, .shortCups = true, .cupSweeps = true},
                {Loc::gemCup(0), Loc::gemCupSweep(0), Loc::cupLeg(0), Loc::cupLeg(1)}},
        PadCase{"Garage", "VEK_DEV_ROUTE=-14200,4608,500", {.tracks = 18, .modes = seed::EveryMode, .bosses = seed::Bosses{}}, {Loc::boss(0)}},
        PadCase{"BossCup",
                "VEK_DEV_ROUTE=-14200,4608,500",
                {.tracks = 18, .modes = seed::EveryMode, .shortCups = true, .bosses = seed::Bosses{.cups = {0}}},
                {Loc::boss(0)}}),
    [](const auto& info) { return std::string(info.param.name); });
