/*
 * Stages small races around warp balls and checks whom they hit, how they fly and when they end. A
 * typical test places the karts, sets who leads, fires, steps the scene and then looks for the
 * ball in the tracking bucket, where finding nothing means that its thread is gone. The order of
 * these calls matters: the leader at the moment of the shot is the first target, and a change of
 * leader after it is what some tests are about. Hits are counted as entries into the blasted
 * state, since a kart can stay in it for many frames.
 */
#include "game/world/weapons/warp_ball.h"

#include "core/ids/game_mode.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/world/collision/coll.h"
#include "game/world/kart/kart_states.h"
#include "game/world/race/checkpoints.h"
#include "game/world/weapons/weapon_objects.h"
#include "tests/support/weapon_scene.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>

using namespace ids;

namespace {
constexpr int User = 0, Victim = 1, Second = 30;

TEST(WarpBall, WarpBallReachesATargetThatItHasPassedBefore) {
    WeaponScene scene(2);
    scene.lead(Victim);
    scene.putAhead(Victim, User, 1500);
    scene.use(User, Weapon::WarpBall);
    Thread* const ball = scene.find(Bucket::Tracking, Model::WarpBall);
    ASSERT_TRUE(ball);
    // With all eight bits set, the ball counts every kart as already passed, its target included.
    // It must hit all the same: a ball that left out marked karts would still be out after the 90
    // steps below.
    Thread_Object<WarpBall>(ball)->hitSet = 0xFF;
    scene.run(3 * Second);
    EXPECT_FALSE(scene.find(Bucket::Tracking, Model::WarpBall));
    // The flag belongs to the whole game and not to the ball, so it has to be cleared separately
    // when the thread ends.
    EXPECT_FALSE(Game().gameMode & GameMode::WarpBallOut);
}

TEST(WarpBall, AStrongWarpBallEndsWhenEverybodyAheadIsHit) {
    for (const bool leaderIsIn : {false, true}) {  // true: the leader has finished; false: the user overtakes the target before the ball arrives
        WeaponScene scene(3);
        constexpr int Leader = 2;
        scene.lead(leaderIsIn ? Leader : Victim);
        if (leaderIsIn) {
            scene.kart(Leader).kartFlags |= KartFlag::Finished;
            // A kart's place is stored twice, in its rank and in the table by rank, so both are
            // swapped to keep them in agreement. The victim then comes before the user, behind the
            // finished leader.
            std::swap(scene.kart(User).rank, scene.kart(Victim).rank);
            std::swap(Game().driversByRank[1], Game().driversByRank[2]);
        }
        scene.putAhead(Victim, User, 1500);
        // A negative distance puts the third kart behind the user, out of the way of the ball's
        // flight to the victim.
        scene.putAhead(Leader, User, -1500);
        scene.kart(User).fruitCount = JuicedFruit;
        scene.use(User, Weapon::WarpBall);
        // The user takes the lead only after the shot, so the ball already has its target when
        // nobody is left ahead of its owner.
        if (!leaderIsIn) scene.lead(User);
        int hits = 0;
        for (int frame = 0; frame < 15 * Second; ++frame) {
            const bool wasBlown = scene.kart(Victim).kartState == KartState::Blasted;
            scene.step();
            // Only the change into the blasted state counts, so a long blast is one hit and a
            // second blast after recovery would be another.
            hits += !wasBlown && scene.kart(Victim).kartState == KartState::Blasted;
        }
        EXPECT_EQ(hits, 1) << leaderIsIn;
        EXPECT_FALSE(scene.find(Bucket::Tracking, Model::WarpBall)) << leaderIsIn;
    }
}

// Puts a kart at rest on the ground at a checkpoint, facing the next one. Both positions are set
// alike, so the jump doesn't look like movement, and lastCheckpoint is changed too, because the
// kart's place on the way is read from it.
void putAtCheckpoint(WeaponScene& scene, int kart, int number) {
    const Checkpoint& point = Track_Checkpoints(Game().level)[std::size_t(number)];
    Driver& d = scene.kart(kart);
    SVec3 at = point.position;
    Coll_FindGroundBelow(at);
    // Kart positions have eight fraction bits and checkpoints have none: a coordinate of 100
    // becomes 25600.
    d.position = d.previousPosition = {at.x << 8, at.y << 8, at.z << 8};
    d.lastCheckpoint = u8(number);
    const SVec3& next = Track_Checkpoints(Game().level)[point.next].position;
    // The x difference comes first, so a heading of zero looks along positive z.
    d.headingYaw = i16(Math_Atan2(next.x - at.x, next.z - at.z));
    d.rotation = {0, d.headingYaw, 0};
    Kart_StopMotion(d);
}

// The ball hits the first kart, which has just lost the lead, and flies on to the new leader.
TEST(WarpBall, AStrongWarpBallFliesOnFromItsHit) {
    for (const bool sixty : {false, true}) {
        WeaponScene scene(3, sixty);
        constexpr int Leader = 2;
        putAtCheckpoint(scene, User, 2);
        putAtCheckpoint(scene, Victim, 14);
        putAtCheckpoint(scene, Leader, 24);
        scene.lead(Victim);
        scene.step();
        scene.kart(User).fruitCount = JuicedFruit;
        scene.use(User, Weapon::WarpBall);
        // The lead changes after the shot: the ball is already on its way to the victim at
        // checkpoint 14, and must go on to the leader at checkpoint 24 afterwards.
        scene.lead(Leader);
        Thread* const ball = scene.find(Bucket::Tracking, Model::WarpBall);
        ASSERT_TRUE(ball);
        EXPECT_TRUE(ball->instance->matrix.m[1][1]) << "without a rotation nobody sees it";
        LVec3 before = ball->instance->matrix.t;
        double longest = 0, highest = 0;
        int hits = 0;
        for (int frame = 0; frame < scene.frames(10 * Second) && scene.kart(Leader).kartState != KartState::Blasted; ++frame) {
            const bool wasBlown = scene.kart(Victim).kartState == KartState::Blasted;
            scene.step();
            hits += !wasBlown && scene.kart(Victim).kartState == KartState::Blasted;
            // The search comes first, so the object of a ball that is gone isn't read. Leaving
            // before the measurements also keeps the ball's ending out of the longest and highest
            // step.
            if (!scene.find(Bucket::Tracking, Model::WarpBall) || Thread_Object<WarpBall>(ball)->endStep) break;
            const LVec3& at = ball->instance->matrix.t;
            longest = std::max(longest, std::hypot(at.x - before.x, at.z - before.z));
            highest = std::max(highest, std::abs(double(at.y - before.y)));
            before = at;
        }
        EXPECT_EQ(hits, 1);
        // The loop may stop as soon as the ball begins to end, so the leader's blast gets one more
        // step to show.
        scene.step();
        EXPECT_EQ(scene.kart(Leader).kartState, KartState::Blasted);
        // At 60 frames a second each frame covers half the time, so 112 units become 56 and the
        // limit is halved as well.
        EXPECT_LT(longest, sixty ? 75 : 150) << "112 in 1/30 s, and somewhat more when it joins the path";
        EXPECT_LT(highest, 100);
    }
}

TEST(WarpBall, AWarpBallTakesTheShortCutThatItsTargetDrives) {
    WeaponScene scene(2, false, 6);
    const LevelHeader& level = *Game().level;
    const Checkpoint* const points = level.checkpoints.get();
    // A value of 255 means that a checkpoint has no second way, so this finds the first fork of
    // the track.
    const Checkpoint* const parting = std::find_if(points, points + level.checkpointCount, [](const Checkpoint& point) { return point.otherNext != 255; });
    ASSERT_NE(parting, points + level.checkpointCount);
    Driver& target = scene.kart(Victim);
    target.lastCheckpoint = parting->next;
    EXPECT_EQ(WarpBall_NextPoint(*parting, &target), points + parting->next);
    // Three links beyond the first point of the branch. The ball must choose the branch at the
    // fork although its target is no longer near it.
    target.lastCheckpoint = points[points[points[parting->otherNext].next].next].next;  // far along the short cut
    EXPECT_EQ(WarpBall_NextPoint(*parting, &target), points + parting->otherNext);
}

TEST(WarpBall, LeadersWarpBallEndsWhenItComesRoundToHim) {
    for (const bool sixty : {false, true}) {
        WeaponScene scene(1, sixty);
        scene.lead(User);
        scene.use(User, Weapon::WarpBall);
        scene.run(scene.frames(Second));
        EXPECT_TRUE(scene.find(Bucket::Tracking, Model::WarpBall));
        // The loop has a limit, so a ball that never ends fails the next check instead of hanging
        // the test.
        for (int i = 0; i < scene.frames(60 * Second) && scene.find(Bucket::Tracking, Model::WarpBall); ++i) scene.step();
        EXPECT_FALSE(scene.find(Bucket::Tracking, Model::WarpBall));
        EXPECT_NE(scene.kart(User).kartState, KartState::Blasted);
    }
}

TEST(WarpBall, WithoutItsPathAWarpBallIsAMissile) {
    WeaponScene scene(2);
    // With no checkpoints there is no path to follow. The kart's weaponKind must change along with
    // the model, and the shot counts as a live one.
    Game().level->checkpointCount = 0;
    scene.arm(User, Weapon::WarpBall);
    Kart_UseWeapon(&scene.kart(User), Weapon::WarpBall, 0);
    EXPECT_TRUE(scene.find(Bucket::Tracking, Model::Missile));
    EXPECT_EQ(Game().race.liveShotCount, 1);
    EXPECT_EQ(scene.kart(User).weaponKind, Weapon::Missile);
}
}  // namespace
