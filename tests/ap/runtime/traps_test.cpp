// Tests traps on a kart that drives on a track of the test disc, and that every effect ends completely.
#include "ap/runtime/features.h"
#include "ap/runtime/traps.h"
#include "core/ids/game_mode.h"
#include "core/settings.h"
#include "game/asks/every_frame.h"
#include "game/asks/traps.h"
#include "game/engine/controller.h"
#include "game/engine/fixed_math.h"
#include "game/world/camera/camera_follow.h"
#include "game/world/collision/coll.h"
#include "tests/support/weapon_scene.h"
#include "tests/support/work_folder.h"

#include <algorithm>
#include <cstdlib>
#include <gtest/gtest.h>

using namespace ids;

// The tests call the hooks of this feature themselves (itemsForgotten, frame and raceLeft), so
// they decide exactly when a frame or the end of a race happens.
extern const ApFeature ApTraps;

namespace {
// Sets up an Adventure race with one robot and moves it on frame by frame. step() does the work of
// one frame, run() and runUntil() repeat it, and ApTrap_Counts() shows how far the traps have
// come. The state of the traps lies outside the fixture, so it is cleared before and after each
// test.
class Traps : public testing::Test {
protected:
    WorkFolder folder;  // for the log
    WeaponScene scene;
    KartStats before;

    Traps() {
        GameState& game = Game();
        game.gameMode = GameMode::Adventure;
        game.overlayIndex = Overlay::Race;
        game.startCountdown = -1;
        game.aiCount = 1;
        Globals().loadStep = LoadStep::None;
        scene.makeRobot(1);
        scene.kart(0).fruitCount = 5;
        // Taken after the scene is complete and before any trap, so it is the state to which a
        // kart must return.
        before = scene.kart(0).stats;
        ApTraps.itemsForgotten();
    }
    ~Traps() override { ApTraps.itemsForgotten(); }

    // The order matters: followLane sets the pad, the traps move on by a frame, and the input hook
    // then bends the pad that scene.step() reads. If the hook ran before followLane, its change
    // would be overwritten.
    void step() {
        scene.followLane(0);
        ApTraps.frame(Game());
        ApInput_FrameHook(Pad_Controllers());
        scene.step();
    }
    void run(int frames) {
        while (frames-- > 0) step();
    }
    // Asks before each step, so a condition that already holds costs no frame, and asks once more
    // after the last one. A plain function pointer accepts only lambdas without captures.
    bool runUntil(int most, bool (*done)()) {
        for (; most > 0 && !done(); --most) step();
        return done();
    }
};
constexpr int Warning = 32, Second = 30, Usual = 15 * Second;  // durations in frames
bool isActive() { return ApTrap_Counts().active; }
bool isOver() {
    const TrapCounts counts = ApTrap_Counts();
    return !counts.armed && !counts.warning && !counts.active;
}
}  // namespace

TEST_F(Traps, EachComesStrikesAndLeavesTheKartAsItWas) {
    for (i32 trap = 0; trap < Trap::Count; ++trap) {
        SCOPED_TRACE(trap);
        scene.arm(0, Weapon::Shield, 5);
        ApTrap_Arm(trap);
        EXPECT_TRUE(runUntil(2 * Warning, isActive));
        EXPECT_TRUE(runUntil(20 * Second, isOver));
        EXPECT_FALSE(ApTrap_Runs(Trap::Type(trap)));
        // Compares byte by byte, so even a small rest that a trap leaves in the stats fails the
        // test.
        EXPECT_EQ(std::memcmp(&before, &scene.kart(0).stats, sizeof before), 0);
        // Clears what the last trap may have left on the kart, so that each trap meets the same
        // conditions.
        scene.kart(0).invulnerableTicks = scene.kart(0).clockTicks = 0;
        run(4 * Second);  // until the kart drives again
    }
}

TEST_F(Traps, BendTheFirstKartAndItsPadAlone) {
    ApTrap_Arm(Trap::ReverseSteering);
    ApTrap_Arm(Trap::NoDrifting);
    // Both traps get through their warning together, so 34 frames are enough for two active traps.
    run(Warning + 2);
    ASSERT_EQ(ApTrap_Counts().active, 2);
    EXPECT_TRUE(ApTrap_Bends(scene.kart(0), Trap::NoDrifting));
    EXPECT_FALSE(ApTrap_Bends(scene.kart(1), Trap::NoDrifting));
    // Sets the pad and runs only the input hook, with no frame for the traps, so the result shows
    // the bending alone.
    const auto steered = [&](int kart) {
        scene.hold(kart, PadBit::R1 | PadBit::Cross, 200);
        ApInput_FrameHook(Pad_Controllers());
        return Pad_Controllers().pads[kart];
    };
    // Steering is mirrored about the centre 128, so 200 becomes 56. NoDrifting takes R1 away and
    // leaves Cross.
    EXPECT_EQ(steered(0).steering, 2 * 128 - 200);
    EXPECT_EQ(steered(0).held, PadBit::Cross);
    EXPECT_EQ(steered(1).steering, 200);
    Game().gameMode |= GameMode::Paused;
    ApTraps.frame(Game());
    EXPECT_EQ(steered(0).steering, 200) << "menus have the pad as it is";
    EXPECT_EQ(ApTrap_Counts().suspended, 2);
}

TEST_F(Traps, TheViewFromTheSeatTurnsSoftlyWhereAWallTurnsTheKart) {
    constexpr int Straight = 128, Right = 255;
    const Driver& kart = scene.kart(0);
    const SVec3& angles = Game().viewRecords[0].angles;
    i32 kartTurn = 0, viewTurn = 0;
    ApTrap_Arm(Trap::FirstPerson);
    for (int frame = 0; frame < 8 * Second; ++frame) {
        const i32 heading = kart.headingYaw, yaw = angles.y;
        // Drives straight for 60 frames, steers right for the next 15 and then goes straight
        // again. The test doesn't use step(), because followLane would steer the kart away from
        // the wall.
        scene.hold(0, PadBit::Cross, frame >= 2 * Second && frame < 2 * Second + 15 ? Right : Straight);
        ApTraps.frame(Game());
        scene.step();
        CollQuery query{};
        Camera_FollowDriver(Game().cameras[0], kart, Game().viewRecords[0], query, Camera_ChaseEntry(Game().cameras[0]));
        if (frame < 2 * Second) continue;
        ASSERT_TRUE(ApTrap_Runs(Trap::FirstPerson));
        // Angle_Signed keeps a turn across the zero of the angle small, where the plain difference
        // would be almost a full turn.
        kartTurn = std::max(kartTurn, std::abs(Angle_Signed(kart.headingYaw - heading)));
        viewTurn = std::max(viewTurn, std::abs(Angle_Signed(angles.y - yaw)));
    }
    EXPECT_GT(kartTurn, 80) << "there was no wall";
    EXPECT_LT(viewTurn, 60);
}

TEST_F(Traps, OfOneGroupWaitForEachOtherAndOneOfAKindGivesNewTime) {
    ApTrap_Arm(Trap::UpsideDown);
    ApTrap_Arm(Trap::MirrorMode);
    run(Warning + 2);
    EXPECT_TRUE(ApTrap_Runs(Trap::UpsideDown));
    EXPECT_EQ(ApTrap_Counts().armed, 1);
    run(Usual / 2);
    ApTrap_Arm(Trap::UpsideDown);
    // 34 + 225 + 257 = 516 frames have passed. The first time would have ended after about 32 +
    // 450 = 482, so the trap can only still run because the second one renewed it.
    run(Usual / 2 + Warning);
    EXPECT_TRUE(ApTrap_Runs(Trap::UpsideDown)) << "it has new time";
    run(Usual / 2 + Warning);
    EXPECT_FALSE(ApTrap_Runs(Trap::UpsideDown));
    EXPECT_TRUE(ApTrap_Runs(Trap::MirrorMode));
}

TEST_F(Traps, EndWithTheRaceAndThoseThatOnlyWarnedComeAgain) {
    ApTrap_Arm(Trap::IcyRoad);
    run(Warning + 2);
    ApTrap_Arm(Trap::LowGravity);
    // One frame is enough to bring the trap to its warning, but not to make it active.
    step();
    EXPECT_EQ(ApTrap_Counts().warning, 1);
    ApTraps.raceLeft(Game());
    EXPECT_EQ(ApTrap_Counts().active, 0);
    EXPECT_FALSE(ApTrap_Runs(Trap::IcyRoad));
    run(Warning + 2);
    EXPECT_TRUE(ApTrap_Runs(Trap::LowGravity));
    scene.kart(0).kartFlags |= KartFlag::Finished;
    ApTraps.frame(Game());
    EXPECT_FALSE(ApTrap_Runs(Trap::LowGravity));
}

TEST_F(Traps, ArriveAsItemsAndTheThirtyThirdIsLost) {
    ApTrap_ReceiveItem(Trap::item(Trap::MudSeason));
    // This id lies just below those of the traps and must be ignored, so only one trap is armed.
    ApTrap_ReceiveItem(Trap::item(0) - 1);
    EXPECT_EQ(ApTrap_Counts().armed, 1);
    for (int i = 0; i < 40; ++i) ApTrap_Arm(Trap::IcyRoad);
    // One trap waits already, so 31 of these 40 still fit and the rest are dropped.
    EXPECT_EQ(ApTrap_Counts().armed, 32);
}

TEST_F(Traps, StrikeInABossRaceToo) {
    Game().gameMode |= GameMode::BossRace;
    Game().gameMode2 |= GameMode2::SpawnAtBoss;  // boss races set this flag for the way back to the hub; it must not hold back traps here
    ApTrap_Arm(Trap::QuennaWipeout);
    EXPECT_TRUE(runUntil(2 * Warning, [] { return Game().drivers[0]->fruitCount == 0; }));
}
