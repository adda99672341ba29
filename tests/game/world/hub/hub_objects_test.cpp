/*
 * Drives a hub scene by hand and checks what its warp pads, doors, boss garage, save object and
 * water do to a kart. A typical test sets reward bits, enters the hub, puts the kart or the camera
 * somewhere, ticks one bucket of threads and reads the results. Requests to leave the hub show up
 * in the pending-mode globals, where an argument of -1 stands for no request. Progress lives in
 * the reward bits and in Game().completion, so tests that depend on the totals enter the hub again
 * after a win. Kart and camera don't move by themselves here, since only the chosen bucket runs.
 */
#include "core/ids/archive.h"
#include "core/ids/game_mode.h"
#include "core/ids/geometry.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/pad_number.h"
#include "core/ids/progress.h"
#include "core/settings.h"
#include "game/engine/cards/progress.h"
#include "game/engine/controller.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/loading/level_setup.h"
#include "game/engine/transform.h"
#include "game/engine/view/world_entries.h"
#include "game/level_start.h"
#include "game/world/camera/camera_script.h"
#include "game/world/collision/coll.h"
#include "game/world/hub/doors.h"
#include "game/world/hub/hub_boss.h"
#include "game/world/hub/hub_races.h"
#include "game/world/hub/warp_pads.h"
#include "game/world/kart/kart_states.h"
#include "game/world/race/race_result.h"
#include "game/world/race/race_rewards.h"
#include "game/world/race/start_points.h"
#include "game/world/race/track_list.h"
#include "menu/menu.h"
#include "tests/support/fresh_game.h"
#include "tests/support/test_level.h"

#include <gtest/gtest.h>

using namespace ids;

namespace {
// The bits lie in 32-bit words, and % binds tighter than <<: bit 37 becomes mask 1 << 5 in word 1.
// The totals in Game().completion are not touched here.
void win(int bit) { Progress_Adventure().rewardBits[bit / 32] |= 1u << bit % 32; }

// Shared fixture of the tests below; the aliases after it only give them separate suite names. The
// member fresh is built before the constructor body runs and outlives the destructor body.
struct HubScene : testing::Test {
    FreshLevel fresh{1, Level::DriftwoodShore, GameMode::Adventure | GameMode::Hub};

    HubScene() { fps60Mode = 0; }
    // May be called several times in one test. Pointers to threads and instances from an earlier
    // visit shouldn't be used afterwards, which is why the tests look them up again.
    void enterHub(int from = Level::MainMenu) {
        GameState& game = Game();
        game.previousLevelId = from;
        game.level = TestLevel_LoadSplit(Level::DriftwoodShore);
        game.overlayIndex = Overlay::Hub;
        game.levelFreshlyLoaded = 1;
        game.frameTicks = 32;
        Globals().loadStep = LoadStep::None;
        // Reset on entry, so that a request made during an earlier visit can't pass for a new one.
        Globals().pendingModeArg = -1;
        Globals().controllers = &Pad_Controllers();
        // The old visit is left before the new one starts. The two lines after the start change
        // what it has set up, so they have to come last: the kart is to drive at once, without an
        // intro.
        Race_Leave(game);
        Race_OnStart(game);
        game.gameMode &= ~GameMode::StartIntro;
        game.drivers[0]->kartState = KartState::Driving;
    }
    ~HubScene() override { Game().level = nullptr; }

    // Looks at the top level of a bucket, not at child threads, and needs an instance on each
    // thread it passes. Callers use the result without a check, so a wrong name ends in a null
    // access instead of a failed expectation.
    Thread* find(int bucket, const std::string& name) {
        for (Thread* thread = Game().threadBuckets[bucket].first; thread; thread = thread->sibling)
            if (name == thread->instance->name) return thread;
        return nullptr;
    }
    Thread* padTo(int destination) { return find(Bucket::WarpPad, "warppad#" + std::to_string(destination)); }
    // Driver positions have 256 steps per unit of an instance matrix. With a pad at x = 1000 and
    // away = 400, the kart gets x = 600 * 256 = 153600. The kart's own instance stays where it
    // was.
    void stand(int destination, int away = 0) {
        const LVec3& at = padTo(destination)->instance->matrix.t;
        Game().drivers[0]->position = {(at.x - away) * 256, at.y * 256, at.z * 256};
    }
    // The head of the list is read anew in every frame, so threads may be added or removed while
    // it runs.
    void run(int frames, int bucket = Bucket::WarpPad) {
        while (frames-- > 0) Thread_RunTree(Game().threadBuckets[bucket].first);
    }
    // Calls the menu's handler directly instead of pressing buttons. A failed assertion leaves
    // this helper but not the calling test.
    void choose(int row) {  // row: -1 goes back
        GameMenu* const menu = Globals().activeMenu;
        ASSERT_TRUE(menu);
        menu->phase = 0;
        menu->currentRow = i16(row);
        menu->onEvent(menu);
        // Cleared by hand, so that a menu found later must have been opened by a new question.
        Globals().activeMenu = nullptr;
    }
};
using WarpPads = HubScene;
using HubDoors = HubScene;
using HubBoss = HubScene;
using HubSave = HubScene;
using HubWater = HubScene;
}  // namespace

// The counts lie on both sides of what the pads want. With three trophies, pad 14 lacks one and
// pad 13 lacks twelve, so they ask for four and fifteen. Pads 100 and 101 look at different token
// colours: four are enough for the first, three are one too few for the second.
TEST_F(WarpPads, WhatTheyAskFor) {
    Game().completion = {.total = 0, .trophies = 3, .relics = 9, .keys = 1, .crystals = 4, .colours = {4, 3, 0, 0}, .gems = 5};
    const struct {
        int destination, model, missing;
    } cases[] = {{3, Model::Trophy, 0}, {8, Model::Trophy, 0}, {14, Model::Trophy, 1}, {13, Model::Trophy, 12}, {16, Model::Relic, 1}, {17, Model::Gem, 0},
                 {21, Model::Key, 0},   {18, Model::Key, 3},   {100, Model::Token, 0}, {101, Model::Token, 1},  {104, Model::Token, 0}};
    for (const auto& c : cases) {
        EXPECT_EQ(HubRace_Need(c.destination).model, c.model) << c.destination;
        EXPECT_EQ(HubRace_Need(c.destination).missing(), c.missing) << c.destination;
    }
}

TEST_F(WarpPads, AnOpenPadLeadsToItsRace) {
    enterHub();
    stand(9);  // pad 9 requires a trophy, and the player has none
    run(100);
    EXPECT_EQ(Globals().pendingModeArg, -1);
    // 400 units beside an open pad are still too far, so being open isn't enough: the kart has to
    // stand on it.
    stand(3, 400);
    run(100);
    EXPECT_EQ(Globals().pendingModeArg, -1);
    stand(3);
    run(100);
    EXPECT_EQ(Globals().pendingModeArg, 3);
    EXPECT_EQ(Progress_Adventure().hubLevel, Level::DriftwoodShore);
    EXPECT_EQ(Globals().pendingModeClear, GameMode::Relic | GameMode::Crystal | GameMode::Cup | GameMode::BossRace) << "whatever was raced last";
    EXPECT_TRUE(Globals().pendingMode2Clear & GameMode2::TokenRace);
}

// Of two things in the drawing order, the one with the greater entry lies behind. The pad
// therefore has to push its own entry back, even when it is nearer to the camera than the kart.
TEST_F(WarpPads, AKartIsDrawnOverTheLockedPadItStandsOn) {
    constexpr int Locked = 9, CameraBehind = 180;
    enterHub();
    const Instance& pad = *padTo(Locked)->instance;
    Instance& kart = *Game().drivers[0]->kartInstance;
    CameraView& view = Game().viewRecords[0];
    view.matrix = {};
    view.matrix.m[2][0] = 4096;  // looks along x
    // Repeats the sorting in short form: depth along x, 64 units per entry, plus the bias, but
    // never nearer than NearestWorldEntry. At away = 400 the pad is 580 units deep, entry 9 before
    // the bias; at -400 it is 220 units behind the camera, which gives -4. The kart, at 180 units,
    // stays at entry 2 before its bias.
    const auto entryOf = [&view](const Instance& instance) {
        return std::max(((instance.matrix.t.x - view.position.x) >> 6) + instance.otBiasNear, NearestWorldEntry);
    };
    for (int away = -400; away <= 400; away += 50) {
        stand(Locked, away);
        // The driver's position and the instance have to be set separately, because no kart thread
        // runs here to copy one to the other.
        kart.matrix.t = {pad.matrix.t.x - away, pad.matrix.t.y, pad.matrix.t.z};
        view.position = {i16(kart.matrix.t.x - CameraBehind), i16(kart.matrix.t.y), i16(kart.matrix.t.z)};
        run(1);
        EXPECT_GT(entryOf(pad), entryOf(kart)) << away;
    }
    // Only the driver's position goes away, while the kart's instance stays where the loop left
    // it. The usual bias has to come back all the same, or the pad would go on being sorted too
    // far back.
    stand(Locked, 1000);
    run(1);
    EXPECT_EQ(pad.otBiasNear, -2);
}

TEST_F(WarpPads, AfterTheTrophyThePlayerChooses) {
    win(RewardBit::Trophy0 + 3);
    enterHub();
    EXPECT_EQ(HubRace_Need(9).missing(), 0) << "the trophy counts";
    stand(3);
    run(1);
    // Going back counts as an answer: the pad stays quiet for the next 100 frames although the
    // kart hasn't moved.
    choose(-1);
    run(100);
    EXPECT_EQ(Globals().pendingModeArg, -1);
    EXPECT_FALSE(Globals().activeMenu) << "asks again only when the kart has left";
    // One frame at a distance is needed between the two visits, since the pad has to see the kart
    // leave before it asks again.
    stand(3, 500);
    run(1);
    stand(3);
    run(1);
    choose(1);
    run(100);
    EXPECT_EQ(Globals().pendingModeArg, 3);
    EXPECT_EQ(Globals().pendingModeSet, GameMode::Relic);
}

// Skipping depends on the setting and on what is left to win. With trophy and sapphire relic won,
// two kinds of race remain and the menu opens; once the token is won too, the pad starts the relic
// race by itself.
TEST_F(WarpPads, TheMenuCanBeSkippedWhenOnlyOneRaceStillGivesSomething) {
    g_settings.raceTypeSelector = 0;
    win(RewardBit::Trophy0 + 3);
    win(RewardBit::Sapphire0 + 3);
    enterHub();
    stand(3);
    run(1);
    EXPECT_TRUE(Globals().activeMenu) << "the token and better relics are left";
    choose(-1);
    run(1);
    stand(3, 500);
    run(1);
    // Won while the hub is running, without entering it again, so the pad has to look at the
    // reward bits when the kart arrives and not at a state kept from its birth.
    win(RewardBit::Token0 + 3);
    stand(3);
    run(100);
    // Put back before the checks, as the setting is global and would carry over into later tests.
    g_settings.raceTypeSelector = -1;
    EXPECT_FALSE(Globals().activeMenu);
    EXPECT_EQ(Globals().pendingModeSet, GameMode::Relic);
}

TEST_F(WarpPads, AreDoneWithTheBestRelic) {
    // Even gold leaves something to win, so a pad counts as finished only after platinum.
    for (const int bit : {RewardBit::Trophy0, RewardBit::Token0, RewardBit::Sapphire0, RewardBit::Gold0}) win(bit + 3);
    EXPECT_FALSE(HubRace_IsAllWon(3));
    win(RewardBit::Platinum0 + 3);
    EXPECT_TRUE(HubRace_IsAllWon(3));
}

TEST_F(WarpPads, TheWayBackEndsBeforeThePad) {
    Game().gameMode2 |= GameMode2::SpawnAtBoss;  // the first arrival in a hub must clear this flag
    enterHub();
    // The second arrival comes from level 6, so the kart is set down in front of that level's pad.
    // It has to be far enough away not to trigger it: 1024 units here, on the x axis only.
    enterHub(6);
    const LVec3& pad = padTo(6)->instance->matrix.t;
    const Driver& kart = *Game().drivers[0];
    EXPECT_EQ(kart.position.x / 256, pad.x - 1024);
    EXPECT_EQ(kart.position.z / 256, pad.z);
    run(100);
    EXPECT_EQ(Globals().pendingModeArg, -1);
}

// First checks that starting a cup wipes the previous one, then that the total of points decides
// and not the place in the last race.
TEST_F(WarpPads, AGemCupIsWonByItsPoints) {
    GameState& game = Game();
    // Leftovers that differ from every expected value, so that the checks below fail if the start
    // doesn't reset one of them.
    game.cupId = 3, game.cupRaceIndex = RacesOfCup - 1;  // as after the last race of another cup
    std::fill(std::begin(game.cupPoints), std::end(game.cupPoints), 9);
    HubRace_Start(PadNumber::GemCup0 + 1, HubRace::GemCup);
    EXPECT_EQ(Globals().pendingModeSet, GameMode::Cup);
    EXPECT_EQ(game.cupId, 1);
    EXPECT_EQ(game.cupRaceIndex, 0);
    EXPECT_EQ(std::ranges::count(game.cupPoints, 0), std::ssize(game.cupPoints));
    EXPECT_EQ(Globals().pendingModeArg, TrackList_GemCupLevel(1, 0));

    enterHub();
    game.gameMode |= GameMode::Cup;
    game.drivers[0]->rank = 0;
    game.cupPoints[0] = 20, game.cupPoints[3] = 22;
    // The kart came first in this race, but 20 points against 22 mean that driver 3 leads. The
    // loop counts with the game's own race index, which is set again below.
    for (game.cupRaceIndex = 0; game.cupRaceIndex < RacesOfCup; ++game.cupRaceIndex) EXPECT_FALSE(RaceResult_IsWon(game)) << "another one leads";
    game.cupPoints[0] = 25;
    game.cupRaceIndex = RacesOfCup - 2;
    EXPECT_FALSE(RaceResult_IsWon(game)) << "a race is left";
    game.cupRaceIndex = RacesOfCup - 1;
    // Fourth place in the last race doesn't matter with 25 points against 22. The reward bit then
    // follows cupId, which is still 1 from the start of the cup above.
    game.drivers[0]->rank = 3;
    EXPECT_TRUE(RaceResult_IsWon(game));
    EXPECT_EQ(RaceReward_Bit(game), RewardBit::GemCup0 + 1);
}

TEST_F(HubDoors, ADoorOpensForItsKeysAndStaysOpen) {
    // Doors are approached with the kart's instance, unlike the pads, for which the driver's
    // position is set. 768 is half the width of a wing.
    const auto standBefore = [&](Thread* door) {
        Instance& kart = *Game().drivers[0]->kartInstance;
        const int side = door->instance->definition->angles.y ? -1 : 1;  // a door that is turned round extends to the other side of its hinge
        kart.matrix.t = door->instance->matrix.t;
        kart.matrix.t.x += side * 768;
        kart.matrix.t.z += side * 400;
    };
    enterHub();
    standBefore(find(Bucket::LevelObject, "door#5"));
    run(300, Bucket::LevelObject);
    // Shifts bind tighter than &, so this reads (word >> bit) & 1.
    EXPECT_FALSE(Progress_Adventure().rewardBits[RewardBit::DoorBeach5 / 32] >> RewardBit::DoorBeach5 % 32 & 1) << "no key";

    win(RewardBit::HubBoss0);
    enterHub();
    Thread* const door = find(Bucket::LevelObject, "door#5");
    // This matrix element is the cosine of the door's yaw. Closed, it keeps its first value; after
    // a quarter turn it is near 0, which the checks below take as open.
    const i16 closed = door->instance->matrix.m[0][0];
    // Set beforehand so that both changes can be seen: hidden while the door has its scene, and
    // shown again afterwards.
    Game().stateFlags |= StateFlag::HudShown;
    standBefore(door);
    run(60, Bucket::LevelObject);
    EXPECT_TRUE(Game().drivers[0]->steps[DriverSlot::EnterState]) << "held";
    EXPECT_FALSE(Game().stateFlags & StateFlag::HudShown);
    EXPECT_EQ(door->instance->matrix.m[0][0], closed) << "the keys come first";
    run(140, Bucket::LevelObject);
    EXPECT_TRUE(Progress_Adventure().rewardBits[RewardBit::DoorBeach5 / 32] >> RewardBit::DoorBeach5 % 32 & 1);
    EXPECT_NEAR(door->instance->matrix.m[0][0], 0, 8);
    EXPECT_TRUE(Game().stateFlags & StateFlag::HudShown);
    // Running the door doesn't move the camera, so its script is stepped here until it has given
    // the camera back.
    for (int frame = 0; frame < 60; ++frame) CameraScript_Apply(Game().cameras[0], Game().viewRecords[0]);
    EXPECT_FALSE(CameraScript_IsRunning(Game().cameras[0]));

    standBefore(find(Bucket::LevelObject, "door#4"));  // door#4 requires two keys, and the player has one
    run(300, Bucket::LevelObject);
    EXPECT_FALSE(Progress_Adventure().rewardBits[RewardBit::DoorShared4 / 32] >> RewardBit::DoorShared4 % 32 & 1);

    win(RewardBit::HubBoss0 + 1);
    // Entering again creates the doors from the saved bits: door#5 has to be open from birth,
    // without its scene, and the second key has to be counted for door#4.
    enterHub();
    EXPECT_NEAR(find(Bucket::LevelObject, "door#5")->instance->matrix.m[0][0], 0, 8) << "on the next visit too";
    standBefore(find(Bucket::LevelObject, "door#4"));
    run(300, Bucket::LevelObject);
    for (const int side : {RewardBit::DoorShared4, RewardBit::DoorShared27})
        EXPECT_TRUE(Progress_Adventure().rewardBits[side / 32] >> side % 32 & 1) << "it is the other hub's door, too: " << side;
}

// The second wing starts one width along the first wing's x axis. With yaw 0 the axis is (4096,
// 0), so it hangs 1536 units further in x and at the same z; with 1024, a quarter turn, the whole
// offset is in z. A difference of 2 allows for rounding.
TEST_F(HubDoors, TheSecondWingHangsWhereTheFirstOneEnds) {
    constexpr int Width = 1536;
    enterHub();
    Instance& first = *find(Bucket::LevelObject, "door#5")->instance;
    for (const int yaw : {0, 700, 1024, 2048, 3072}) {
        const LVec3 place = first.matrix.t;
        first.definition->angles.y = i16(yaw);
        Matrix_FromAngles(first.matrix, first.definition->angles);
        // The place is put back after the matrix is made anew, so that only the rotation differs
        // between the rounds.
        first.matrix.t = place;
        first.thread = nullptr;
        Door_Birth(&first);
        // Reads the start of the thread's object as a pointer to the second wing, so that pointer
        // has to stay its first member.
        const Instance& second = **Thread_Object<Ptr<Instance>>(first.thread);
        EXPECT_NEAR(second.matrix.t.x, place.x + first.matrix.m[0][0] * Width / 4096, 2) << yaw;
        EXPECT_NEAR(second.matrix.t.z, place.z + first.matrix.m[2][0] * Width / 4096, 2) << yaw;
    }
}

// The wings meet edge to edge and can have the same depth, so the bias has to decide which one is
// drawn in front: the one the camera stands before.
TEST_F(HubDoors, TheWingBeforeTheCameraHidesTheOtherWingsEdge) {
    constexpr int Width = 1536, Away = 300;
    enterHub();
    Instance& first = *find(Bucket::LevelObject, "door#5")->instance;
    const Instance& second = **Thread_Object<Ptr<Instance>>(first.thread);
    // The door may extend to either side of its hinge. Multiplying by this sign keeps the camera
    // in front of it in both cases.
    const int along = second.matrix.t.x < first.matrix.t.x ? -1 : 1;
    CameraView& view = Game().viewRecords[0];
    for (const int fromMiddle : {-500, -50, 50, 500})
        for (const i16 aside : {-2500, 0, 2500}) {  // the camera looks at the door, or along it
            view.matrix = {};
            view.matrix.m[2][0] = aside;
            view.matrix.m[2][2] = i16(-3200 * along);
            const LVec3& at = first.matrix.t;
            view.position = {i16(at.x + along * (Width / 2 + fromMiddle)), i16(at.y), i16(at.z + along * Away)};
            run(1, Bucket::LevelObject);
            // Depth is the dot product with the view direction, where 4096 means 1. Looking
            // straight at the door, the first wing gets 3200 * 300 / 4096 = 234, which is entry 3
            // before the bias.
            const auto entryOf = [&view](const Instance& wing) {
                const auto& sight = view.matrix.m[2];
                const int depth = (sight[0] * (wing.matrix.t.x - view.position.x) + sight[2] * (wing.matrix.t.z - view.position.z)) / 4096;
                return (depth >> 6) + wing.otBiasNear;
            };
            EXPECT_EQ(entryOf(first) < entryOf(second), fromMiddle < 0) << fromMiddle << ", " << aside;
            // Needed besides the comparison above: with equal entries and a camera on the second
            // wing's side, that one would still hold.
            EXPECT_NE(entryOf(first), entryOf(second));
        }
}

TEST_F(HubBoss, ItsDoorRisesForFourTrophies) {
    // Positive distances lie in front of the garage, negative ones beyond the line of its door.
    const auto standBefore = [&](int distance) {
        const Instance& door = *find(Bucket::LevelObject, "garage#1")->instance;
        Game().drivers[0]->position = {(door.matrix.t.x + distance) * 256, 0, door.matrix.t.z * 256};
    };
    for (int level : {3, 6, 9}) win(RewardBit::Trophy0 + level);
    enterHub();
    standBefore(640);
    run(200, Bucket::LevelObject);
    EXPECT_EQ(Globals().pendingModeArg, -1);

    win(RewardBit::Trophy0 + 8);
    enterHub();
    standBefore(640);
    run(20, Bucket::LevelObject);
    EXPECT_EQ(Globals().pendingModeArg, -1) << "it rises first";
    // Changed to another hub while the door rises, so that the check below proves that the door
    // writes the hub it stands in.
    Progress_Adventure().hubLevel = Level::SunkenVaults;
    run(20, Bucket::LevelObject);
    EXPECT_EQ(Globals().pendingModeArg, Level::LoopyDrains);
    EXPECT_EQ(Globals().pendingModeSet, GameMode::BossRace);
    EXPECT_EQ(Globals().pendingMode2Set, GameMode2::SpawnAtBoss) << "the way back ends here";
    EXPECT_TRUE(Globals().pendingMode2Clear & GameMode2::TokenRace) << "the last race may have had letters";
    EXPECT_EQ(Progress_Adventure().hubLevel, Level::DriftwoodShore);
    EXPECT_EQ(Game().bossId, 0);
    EXPECT_EQ(Globals().characterIds[1], num(CharacterOfBoss[0]));

    // A fast kart may pass the trigger between two frames. The door is first made to rise, then
    // the kart is put on or behind its line, and the race has to start in each case.
    for (const int inside : {0, -400, -900}) {
        enterHub();
        standBefore(1000);
        run(5, Bucket::LevelObject);
        standBefore(inside);
        run(40, Bucket::LevelObject);
        EXPECT_EQ(Globals().pendingModeArg, Level::LoopyDrains) << "he didn't brake, " << inside;
    }

    enterHub();
    // A reference into the door's matrix, so it follows the door, while closed keeps a copy of the
    // starting height.
    const i32& height = find(Bucket::LevelObject, "garage#1")->instance->matrix.t.y;
    const i32 closed = height;
    standBefore(1000);
    run(40, Bucket::LevelObject);
    EXPECT_GT(height, closed);
    standBefore(5000);
    run(120, Bucket::LevelObject);
    EXPECT_EQ(height, closed) << "the door closes behind the kart";
}

// The answer changes back and forth: not beaten, beaten with the final boss, open again once all
// 18 sapphire relics are won, and beaten for good with the final challenge.
TEST_F(HubBoss, ZyroxIsNotDoneBeforeHisFinalChallenge) {
    Game().levelId = Level::PrismHollow;
    Game().completion.keys = 4;
    EXPECT_FALSE(BossDoor_IsBeaten());
    win(RewardBit::FinalBoss);
    EXPECT_TRUE(BossDoor_IsBeaten()) << "until all relics are won";
    for (int track = 0; track < 18; ++track) win(RewardBit::Sapphire0 + track);
    EXPECT_FALSE(BossDoor_IsBeaten());
    win(RewardBit::FinalChallenge);
    EXPECT_TRUE(BossDoor_IsBeaten());
}

TEST_F(HubWater, NobodyIsSetDownOnIt) {
    constexpr u8 NoCheckpoint = 255;
    enterHub();
    Driver& kart = *Game().drivers[0];
    // A reference into the level's own mesh, so the flags changed below are what the placement
    // sees.
    LevelBlock& pond = Coll_LevelMesh()->blocks[0];
    pond.checkpoint = NoCheckpoint;
    Driver_PlaceAtSpawn(kart, nullptr);
    const LVec3 start = kart.position;
    Driver_PlaceAtSpawn(kart, &pond);
    EXPECT_NE(kart.position.x, start.x) << "the edge of dry ground is good enough";
    // The same block, now marked as one to fall into. The kart has to return to the start instead
    // of the block's edge.
    pond.quadFlags = QuadFlag::Floor | QuadFlag::FallOrGrid;
    Driver_PlaceAtSpawn(kart, &pond);
    EXPECT_EQ(kart.position.x, start.x);
    EXPECT_EQ(kart.position.z, start.z);
}

TEST_F(HubSave, TheAdventureIsSavedWhereTheKartStops) {
    win(RewardBit::Hint0 + Hint::SavePoint);  // otherwise the mask would first give the hint about the save point
    enterHub();
    // Another hub on purpose: only a real save can turn it into Driftwood Shore.
    Progress_Adventure().hubLevel = Level::SunkenVaults;
    Progress_Adventure().character = -1;  // an adventure without a character counts as empty
    const LVec3& at = find(Bucket::LevelObject, "saveobj")->instance->matrix.t;
    Driver& kart = *Game().drivers[0];
    kart.position = {at.x * 256, at.y * 256, at.z * 256};
    kart.forwardSpeed = 200;
    run(40, Bucket::LevelObject);
    EXPECT_EQ(Progress_Adventure().hubLevel, Level::SunkenVaults) << "it drives past";
    kart.forwardSpeed = 0;
    run(16, Bucket::LevelObject);
    EXPECT_EQ(Progress_Adventure().hubLevel, Level::DriftwoodShore);
    EXPECT_GE(Progress_Adventure().character, 0) << "or its place would count as free";
    EXPECT_EQ(kart.steps[DriverSlot::EnterState], callback<Driver_EnterHeldState>);
    ASSERT_TRUE(Globals().activeMenu) << "the player is asked where to";
    Globals().activeMenu = nullptr;
    run(1, Bucket::LevelObject);
    EXPECT_TRUE(Game().stateFlags & StateFlag::HudShown) << "again";
    // The held state would end in the kart's own thread, which doesn't run here, so driving is set
    // by hand.
    kart.kartState = KartState::Driving;
    run(40, Bucket::LevelObject);
    EXPECT_FALSE(Globals().activeMenu) << "asks again only when the kart has left";
    kart.position.x += 2000 * 256;
    // The object needs one tick with the kart far away to notice that it left; otherwise coming
    // back wouldn't ask again.
    run(1, Bucket::LevelObject);
    kart.position.x -= 2000 * 256;
    run(40, Bucket::LevelObject);
    EXPECT_TRUE(Globals().activeMenu);
}
