/*
 * Checks how a motion follows a path of checkpoints, and how an aim and an orbit turn positions
 * into angles and places. The fixture builds a small road in console memory and resets the game
 * mode, frame count and 60 fps switch that the motion code depends on. A motion carries its point
 * and its progress beyond that point from call to call. The last argument of Motion_FollowPath
 * decides whether the call stores the new state or only reports the place.
 */
#include "core/ids/game_mode.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/motion.h"
#include <gtest/gtest.h>

namespace {

// The header and the points share console memory, so the header has to fit into the 0x1000 bytes
// before the points.
LevelHeader* const level = reinterpret_cast<LevelHeader*>(g_console + 0x1000);
Checkpoint* const points = reinterpret_cast<Checkpoint*>(g_console + 0x2000);

class Motion : public testing::Test {
protected:
    void SetUp() override {  // a square road with sides of 1000 units, and a side road from point 1 to point 3
        *level = {};
        level->checkpointCount = 4;
        level->checkpoints = points;
        const i16 corners[4][2] = {{0, 0}, {0, 1000}, {1000, 1000}, {1000, 0}};
        // The links form a ring: point 0 leads on to 1 and back to 3. A link of 255 means that
        // there is no point.
        for (int i = 0; i < 4; i++) points[i] = {{corners[i][0], 10, corners[i][1]}, 0, u8((i + 1) % 4), 255, u8((i + 3) % 4), 255};
        points[1].otherNext = 3;
        Game().level = level;
        Game().gameMode = 0;
        Game().playerCount = 1;
        Game().frameCount = 0;
        fps60Mode = 0;
        motion = {points, 0, false};
    }
    void TearDown() override {
        fps60Mode = 0;
        Game().level = nullptr;
        Game().playerCount = 0;
    }

    PathMotion motion;
    SVec3 place{};
};

TEST_F(Motion, FollowsPathOverSeveralPoints) {
    motion.progress = 500;
    // 500 + 2000 units use up two sides of 1000 and leave 500 on the way from point 2 to point 3,
    // hence z = 500. The height is the road's 10 plus 128.
    const i32 heading = Motion_FollowPath(motion, place, 2000, true);
    EXPECT_EQ(motion.point.get(), &points[2]);
    EXPECT_EQ(motion.progress, 500);
    EXPECT_EQ(place.x, 1000);
    EXPECT_EQ(place.y, 138);
    EXPECT_EQ(place.z, 500);
    EXPECT_EQ(heading, 2048 + 2048 + 512 - 4096);  // half-way between the directions -z (2048) and -x (3072), plus half a turn

    Motion_FollowPath(motion, place, -1000, false);
    EXPECT_EQ(motion.point.get(), &points[2]) << "only looked";
    EXPECT_EQ(place.x, 0);
    // The side road from (0, 1000) to (1000, 0) is about 1414 units long, so 707 is its middle.
    motion = {&points[1], 0, true};
    Motion_FollowPath(motion, place, 707, false);
    EXPECT_NEAR(place.x, 500, 1);
    EXPECT_NEAR(place.z, 500, 1);
}

TEST_F(Motion, StandsWhilePaused) {
    // Starting at 300 shows that a paused call sets the progress back to 0, and neither keeps it
    // nor adds the 100.
    motion.progress = 300;
    Game().gameMode = ids::GameMode::Paused;
    Motion_FollowPath(motion, place, 100, true);
    EXPECT_EQ(motion.progress, 0);
    EXPECT_EQ(place.z, 0);
}

TEST_F(Motion, HalfStepsAddUp) {
    fps60Mode = 1;
    Motion_FollowPath(motion, place, 7, true);
    const i32 first = motion.progress;
    Game().frameCount = 1;
    Motion_FollowPath(motion, place, 7, true);
    // Half of 7 is no whole number: frame 0 moves 3 units and frame 1 moves 4, so nothing is lost.
    EXPECT_EQ(first, 3);
    EXPECT_EQ(motion.progress, 7);
}

TEST_F(Motion, EndsOnPathWithoutLength) {
    // With all points in one place no section uses up any distance, yet the walk has to end.
    for (int i = 0; i < 4; i++) points[i].position = {5, 0, 5};
    EXPECT_EQ(Motion_FollowPath(motion, place, 100, true), 2048);
    EXPECT_EQ(place.x, 5);
    points[0].next = 255;
    motion.point = points;
    Motion_FollowPath(motion, place, 100, true);
    EXPECT_EQ(motion.point.get(), &points[0]);
}

TEST_F(Motion, AimsAndCircles) {
    AimMotion aim{};
    SVec3 angles{};
    Motion_AimAngles(aim, {100 << 8, 0, 100 << 8}, {100, 96, 100}, angles);
    EXPECT_EQ(angles.x, 2048);
    EXPECT_EQ(angles.y, 0);

    OrbitMotion orbit{0, 1024, 500, 96};
    // Centres are given in 1/256 units. A full turn is 4096, so at 1024 the radius of 500 lies
    // wholly along x: 100 + 500 = 600.
    Motion_OrbitStep(orbit, aim, {100 << 8, 0, 100 << 8}, false, place, angles);
    EXPECT_EQ(place.x, 600);
    EXPECT_EQ(place.z, 100);
    EXPECT_EQ(angles.y, 1024);
    Motion_OrbitStep(orbit, aim, {0, 0, 0}, true, place, angles);
    EXPECT_EQ(place.z, 500);
}

}  // namespace
