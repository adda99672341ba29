/*
 * Runs the chase camera frame by frame and checks where it stands and how evenly it moves and
 * turns. The first case feeds a hand-made driver that stays on the start place; the others let a
 * KartScene move a kart and then pass that kart to Camera_FollowDriver with a new query. The
 * result lands in the first view record, which still holds the previous frame's view until that
 * call, so the cases that compare frames read the old value beforehand. Cameras and view records
 * are global game state, reached through Game().
 */
#include "core/ids/archive.h"
#include "core/ids/object.h"
#include "core/ids/pad.h"
#include "game/engine/controller.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/world/camera/camera_follow.h"
#include "game/world/collision/coll.h"
#include "tests/support/fresh_game.h"
#include "tests/support/kart_scene.h"
#include "tests/support/test_level.h"

#include <cmath>
#include <gtest/gtest.h>
#include <numbers>
#include <utility>

using namespace ids;

TEST(CameraFollow, ComesCloserSoonAfterTheKartHasStopped) {
    const FreshLevel fresh;
    GameState& game = Game();
    game.level = TestLevel_Load(Archive::level(Level::DustbowlGorge) + 1);
    RaceCamera& camera = game.cameras[0];
    CameraView& out = game.viewRecords[0];
    const StartPosition& place = game.level->start[0];
    const SVec3& start = place.position;
    Driver driver{};
    // Angles count 4096 to a full turn: adding 1024 turns the start angle by a quarter, and the
    // mask wraps the sum, so 3500 becomes 428.
    driver.headingYaw = i16((place.angles.y + 1024) & 4095);
    driver.position = {start.x << 8, start.y << 8, start.z << 8};
    // The driver's position never changes here, only its speed, so the horizontal distance to the
    // start place is also the camera's distance from the kart. The camera keeps its state between
    // calls, which makes each result depend on the calls before it.
    const auto distanceAt = [&](i16 speed, int frames) {
        driver.speed = speed;
        while (frames-- > 0) {
            CollQuery query{};
            Camera_FollowDriver(camera, driver, out, query, Camera_ChaseEntry(camera));
        }
        return std::hypot(out.position.x - start.x, out.position.z - start.z);
    };
    // The two are initialized from left to right: the resting distance must be measured before the
    // fast run pulls the camera away.
    const double near = distanceAt(0, 30), far = distanceAt(12000, 90);
    EXPECT_GT(far, near + 30);
    EXPECT_NEAR(distanceAt(0, 60), near, 2);
    // With view 1 the camera must look at the second pad. R2 is held on that pad alone, so a
    // camera that read the first pad would not set LookBack.
    camera.view = 1;
    Pad_Controllers().pads[1].held = PadBit::R2;
    distanceAt(0, 1);
    EXPECT_TRUE(camera.flags & CameraFlag::LookBack) << "each player by the own pad";
    // The pads are shared with later tests, so the button is let go again.
    Pad_Controllers().pads[1].held = 0;
    game.level = nullptr;
}

TEST(CameraFollow, LooksSteadilyAheadOverBumpsAndRamps) {
    for (const bool sixtyFrames : {false, true}) {
        KartScene scene(Level::EchoGrotto, 1, sixtyFrames);
        RaceCamera& camera = Game().cameras[0];
        CameraView& out = Game().viewRecords[0];
        int turnsBack = 0, last = 0, largest = 0, lastHeight = 0, highestRise = 0;
        // Twice the frames at the doubled rate, so both runs cover the same stretch of driving.
        const int frames = sixtyFrames ? 1800 : 900;
        for (int frame = 0; frame < frames; ++frame) {
            scene.followLane(0);
            scene.step();
            const i32 before = out.angles.x;
            CollQuery query{};
            Camera_FollowDriver(camera, scene.kart(0), out, query, Camera_ChaseEntry(camera));
            const i32 change = out.angles.x - before;
            // A turn back counts only if this change and the last one both exceed 1 and point
            // opposite ways: 3 after -2 counts, 1 after -5 does not, so rounding by one step is
            // ignored.
            turnsBack += std::min(std::abs(change), std::abs(last)) > 1 && (change > 0) != (last > 0);
            last = change;
            const i32 height = out.position.y - (scene.kart(0).position.y >> 8);
            // The first frame has no earlier camera view or height to compare with, so it sets
            // neither maximum. The comma keeps both assignments under the condition.
            if (frame > 0) largest = std::max(largest, std::abs(change)), highestRise = std::max(highestRise, height - lastHeight);
            lastHeight = height;
        }
        // A kart that got stuck would give a steady camera too, so the smoothness limits mean
        // something only if it still drives fast.
        EXPECT_GT(scene.kart(0).speed, 10000);
        EXPECT_LT(turnsBack, frames / 100) << frames << " frames";
        // The limits are per frame and therefore smaller at the higher rate, where a frame covers
        // less time.
        EXPECT_LT(largest, sixtyFrames ? 20 : 35) << "the camera jumps at a ramp or a landing";
        EXPECT_LT(highestRise, sixtyFrames ? 8 : 14) << "the kart jumps on the screen";
    }
}

TEST(CameraFollow, RisesSoftlyAtTheShoreOfAPool) {
    const TestLevelDisc disc("played");
    KartScene scene(Level::LoopyDrains, 1, true);
    CameraView& out = Game().viewRecords[0];
    int largest = 0, shores = 0;
    bool isWet = false;
    for (int frame = 0, rise = 0; frame < 1800; ++frame) {
        scene.followLane(0);
        scene.step();
        const Driver& kart = scene.kart(0);
        // The exchange stores the new state and hands back the old one, so a shore is counted on
        // the one frame where the kart's height goes from below zero to zero or more.
        const bool wasWet = std::exchange(isWet, kart.position.y < 0);
        shores += wasWet && !isWet;
        const i32 before = out.position.y, lastRise = rise;
        CollQuery query{};
        Camera_FollowDriver(Game().cameras[0], kart, out, query, Camera_ChaseEntry(Game().cameras[0]));
        rise = out.position.y - before;
        // This measures how much faster the camera rises than a frame ago, not the rise itself.
        // Frame 0 rises from the initial view and frame 1 would be compared with that, so frame 2
        // is the first that counts.
        if (frame > 1) largest = std::max(largest, rise - lastRise);
    }
    EXPECT_GT(shores, 0);
    EXPECT_LT(largest, 20);
}

TEST(CameraFollow, TurnsEvenlyWithAKartThatTurnsByWholeSteps) {
    KartScene scene(Level::DustbowlGorge, 1, true);
    int least = 4096, most = -4096;
    for (int frame = 0; frame < 150; ++frame) {
        scene.hold(0, PadBit::Cross, frame < 100 ? 128 : 70);
        const i32 before = Game().viewRecords[0].angles.y;
        scene.step();
        CollQuery query{};
        Camera_FollowDriver(Game().cameras[0], scene.kart(0), Game().viewRecords[0], query, Camera_ChaseEntry(Game().cameras[0]));
        // The signed difference keeps a yaw that passes from 4095 to 0 from looking like almost a
        // full turn.
        const i32 turn = Angle_Signed(Game().viewRecords[0].angles.y - before);
        // Only the last 20 frames count, 130 to 149; the steering began at frame 100, so the turn
        // has 30 frames to settle.
        if (frame >= 130) least = std::min(least, turn), most = std::max(most, turn);
    }
    // A camera that never turned would have no spread either and pass the next check.
    EXPECT_NE(most, 0);
    EXPECT_LE(most - least, 1);
}

TEST(CameraFollow, TurnsSoftlyLikeTheKartsBodyWhereAWallTurnsTheKart) {
    constexpr int Left = 0, Right = 255, Straight = 128;
    for (const int pace : {1, 2}) {
        KartScene scene(Level::DustbowlGorge, 1, pace == 2);
        const Driver& kart = scene.kart(0);
        // Takes the yaw of the drawn body from its matrix, in the same units as the heading: half
        // a turn, pi, becomes 2048, and a quarter becomes 1024.
        const auto bodyYaw = [&kart] {
            const auto& m = kart.kartInstance->matrix.m;
            return i32(std::atan2(m[0][2], m[2][2]) * 2048 / std::numbers::pi);
        };
        i32 kartTurn = 0, cameraTurn = 0, bodyTurn = 0;
        for (int frame = 0; frame < 240 * pace; ++frame) {
            // The times scale with the pace: frames 60 to 76 at pace 1 and 120 to 153 at pace 2.
            const bool steers = frame >= 60 * pace && frame < 77 * pace;
            scene.hold(0, PadBit::Cross, steers ? (pace == 1 ? Right : Left) : Straight);
            const i32 heading = kart.headingYaw, yaw = Game().viewRecords[0].angles.y, body = bodyYaw();
            scene.step();
            CollQuery query{};
            Camera_FollowDriver(Game().cameras[0], kart, Game().viewRecords[0], query, Camera_ChaseEntry(Game().cameras[0]));
            // Before the first frame neither the view nor the body has a settled angle to compare
            // with.
            if (frame == 0) continue;
            kartTurn = std::max(kartTurn, std::abs(Angle_Signed(kart.headingYaw - heading)));
            cameraTurn = std::max(cameraTurn, std::abs(Angle_Signed(Game().viewRecords[0].angles.y - yaw)));
            bodyTurn = std::max(bodyTurn, std::abs(Angle_Signed(bodyYaw() - body)));
        }
        EXPECT_GT(kartTurn, 80) << "there was no wall";
        EXPECT_LT(cameraTurn, 48 / pace);
        EXPECT_LT(bodyTurn, 96 / pace);
        EXPECT_EQ(kart.wallTurn, 0) << "the camera looks past the kart";
    }
}
