// Karts on the test disc's courses, controlled by simulated pads.
#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/geometry.h"
#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "core/ids/pad.h"
#include "core/settings.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/sound/kart_sound.h"
#include "game/engine/sound/sound.h"
#include "game/engine/surface.h"
#include "game/world/collision/coll.h"
#include "game/world/kart/apply_stats.h"
#include "game/world/kart/kart_contact.h"
#include "game/world/kart/kart_drift.h"
#include "game/world/kart/kart_effects.h"
#include "game/world/kart/kart_motion.h"
#include "game/world/kart/kart_progress.h"
#include "game/world/kart/kart_spawn.h"
#include "game/world/kart/kart_speed.h"
#include "game/world/kart/kart_states.h"
#include "game/world/kart/kart_turbo.h"
#include "game/world/race/start_points.h"
#include "game/world/weapons/mask.h"
#include "tests/support/test_level.h"
#include "tests/support/weapon_scene.h"
#include <algorithm>
#include <gtest/gtest.h>

using namespace ids;

namespace {
// Drives karts on the levels of the test disc and checks where they end up, how fast they go and
// in which state. A test or its helper builds a scene, sets the pad with `hold` or `followLane`,
// lets `step` or `run` play frames and then reads the fields of the `Driver`. To reach a rare case
// quickly, some tests write driver fields, put a callback into a step slot or call a kart function
// directly. The pad stays as it was last held until the next call changes it. `g_settings`
// outlives a scene, so the tests that change it set it back at their end.
constexpr int Oval = 0, Hills = 1, Canyon = 2;
// Counts frames at the lower rate, each of which takes 32 ticks, so a second has 30 * 32 = 960
// ticks. At sixty frames the same number of steps lasts half as long, and a test that compares
// times has to double it.
constexpr int Second = 30;

// x and z are whole units, without the 8 fraction bits of a driver's position. The heading counts
// 4096 to a full turn.
struct Place {
    i32 x, z, heading, speed;
};
// Drives straight on for two seconds, then with this `steering` for one second.
Place afterTurn(bool sixtyFrames, int steering) {
    KartScene scene(Oval, 1, sixtyFrames);
    // Steps in a second of game time at the chosen rate, 30 or 60, so that both runs cover the
    // same three seconds.
    const int second = sixtyFrames ? 2 * Second : Second;
    scene.hold(0, PadBit::Cross);
    scene.run(2 * second);
    scene.hold(0, PadBit::Cross, steering);
    scene.run(second);
    const Driver& d = scene.kart(0);
    return {d.position.x >> 8, d.position.z >> 8, d.headingYaw, d.speed};
}

TEST(KartDrive, BothFrameRatesDriveTheSameWay) {
    // 128 is the middle of the stick, 40 a partial turn to the left and 0 a full one.
    for (const int steering : {128, 40, 0}) {
        const Place slow = afterTurn(false, steering), fast = afterTurn(true, steering);
        // 16 of 4096 is about 1.4 degrees. The two rates round differently in each step, so the
        // runs may come close to each other but need not be equal.
        EXPECT_NEAR(slow.heading, fast.heading, 16) << steering;
        EXPECT_NEAR(slow.x, fast.x, 40) << steering;
        EXPECT_NEAR(slow.z, fast.z, 40) << steering;
        EXPECT_NEAR(slow.speed, fast.speed, 64) << steering;
    }
}

TEST(KartDrive, SameInputGivesTheSameBytes) {
    for (const bool sixtyFrames : {false, true}) {
        // Two runs from a fresh scene get the same input. Anything that leaks from one run into
        // the next, or depends on uninitialised memory, can show up as a difference between the
        // hashes.
        u32 hashes[2];
        for (u32& hash : hashes) {
            KartScene scene(Canyon, 3, sixtyFrames);
            for (int frame = 0; frame < 20 * Second; ++frame) {
                // Karts 0 and 2 get the flag that the slide tests use as well, and kart 1 does
                // not, so both ways of driving go into the hash.
                for (int i = 0; i < 3; ++i) scene.followLane(i, i != 1);
                scene.step();
            }
            hash = scene.hash();
        }
        EXPECT_EQ(hashes[0], hashes[1]);
    }
}

TEST(KartDrive, FinishesLapsOnEveryCourse) {
    for (int course = 0; course < 7; ++course) {
        KartScene scene(course);
        int laps = 0, before = 0;
        // The loop stops at the first lap, so `laps` ends as 0 or 1, and 0 means that the kart did
        // not get round within 45 seconds.
        for (int frame = 0; frame < 45 * Second && !laps; ++frame) {
            scene.followLane(0, true);
            scene.step();
            const int now = scene.onLane(0);
            // A lap is counted when the place on the lane falls by more than half of its length.
            // With 1000 lane frames, going from 990 to 5 counts, since 5 + 500 < 990, while
            // slipping back from 500 to 495 does not.
            laps += now + scene.laneFrames / 2 < before;
            before = now;
        }
        EXPECT_EQ(laps, 1) << "course " << course;
    }
}

TEST(KartDrive, GasBrakeAndReverse) {
    KartScene scene(Oval);
    Driver& d = scene.kart(0);
    scene.hold(0, PadBit::Cross);
    scene.run(3 * Second);
    // Without a boost the kart settles at `speedLow`, and three seconds are enough to get there
    // from standing.
    EXPECT_NEAR(d.forwardSpeed, d.stats.speedLow, 64);
    scene.hold(0, 0);
    scene.run(Second);
    const int rolling = d.forwardSpeed;
    // Both limits matter: a kart without gas has to lose more than a tenth of its speed in a
    // second, but it must not stop as if it braked.
    EXPECT_LT(rolling, d.stats.speedLow * 9 / 10);
    EXPECT_GT(rolling, d.stats.speedLow / 2);
    scene.hold(0, PadBit::Square);
    // One second on this button brakes the rolling kart to a stop and already takes it into
    // reverse, hence the negative speed below.
    scene.run(Second);
    EXPECT_LT(d.forwardSpeed, 0);
    const int heading = d.headingYaw;
    scene.hold(0, PadBit::Square, 255);  // steering right while rolling backwards turns the kart left
    scene.run(Second);
    // The heading grows in a left turn. 100 of 4096 is about 9 degrees, more than a little unrest
    // in the steering would give.
    EXPECT_GT(d.headingYaw, heading + 100);
}

TEST(KartDrive, TyresSkidOnTheBrakeAndWhenABoostEndsInASlide) {
    KartScene scene(Oval);
    Driver& d = scene.kart(0);
    const auto marks = [&d] { return d.skidHistory & 15; };  // a bit for each wheel that leaves a skid mark in this frame
    scene.hold(0, PadBit::Cross);
    scene.run(3 * Second);
    EXPECT_EQ(marks(), 0u);
    scene.hold(0, PadBit::Square);
    // Two frames are enough for the brake to act while the kart still moves forward fast, which is
    // when the tyres skid.
    scene.run(2);
    EXPECT_EQ(marks(), 3u) << "the rear wheels";
    scene.run(2 * Second);
    EXPECT_EQ(marks(), 0u) << "it rolls back as it should";

    // Gas with full left steering brings the kart into the sideways motion that the end of the
    // boost needs for its marks.
    scene.hold(0, PadBit::Cross, 0);
    scene.run(3 * Second);
    d.reserves = 40;  // ticks of boost that are left; a frame takes 32, so the boost ends in the second frame
    // Joins the marks of four frames, because the test does not fix the frame in which they
    // appear: 40 - 32 = 8 ticks are left after the first frame and none after the second. 15 then
    // means that all four wheels left a mark at some time.
    u32 all = 0;
    for (int frame = 0; frame < 4; ++frame) {
        scene.step();
        all |= marks();
    }
    EXPECT_EQ(all, 15u);
    EXPECT_EQ(d.reserves, 0);
}

TEST(KartDrive, PiecesOfASkidMarkAreOfOneLength) {  // or the mark would flicker at its end
    for (const bool sixtyFrames : {false, true}) {
        KartScene scene(Oval, 1, sixtyFrames);
        const Driver& d = scene.kart(0);
        // Drives until a slide has gone on for a while, so that the ring of skid pieces holds some
        // from this slide. If no slide gets that far within the limit, the state check after the
        // loop may end the test, since there would be nothing to measure.
        for (int frame = 0; frame < 40 * Second && d.driftTimer < 320; ++frame) {
            scene.followLane(0, true);
            scene.step();
        }
        ASSERT_EQ(d.kartState, KartState::Drifting);
        const auto newestLength = [&d] {
            // The pieces lie in a ring of eight, so the one before index 0 is (0 - 1) & 7 = 7. Two
            // neighbours in the ring give the length of the newest piece.
            const SVec3 &now = d.skids[d.skidIndex][0].inner, &before = d.skids[(d.skidIndex - 1) & 7][0].inner;
            return Math_LengthFixed(now.x - before.x, now.y - before.y, now.z - before.z);
        };
        // The lambda reads the live index, so the same call after the next step measures the piece
        // that was added then. At either frame rate the two may differ by a quarter at most.
        const i32 length = newestLength();
        scene.step();
        EXPECT_GT(length, 10);
        EXPECT_NEAR(newestLength(), length, length / 4) << sixtyFrames;
    }
}

TEST(KartDrive, AHeadOnBumpThrowsBothBackAlike) {
    constexpr i16 Speed = 6000, HalfTurn = 2048;
    WeaponScene scene(2);
    Driver &a = scene.kart(0), &b = scene.kart(1);
    scene.putAhead(1, 0, 200);
    // Turns the second kart to face the first. The mask brings the sum back into 0 to 4095: 3000 +
    // 2048 = 5048 becomes 952.
    b.rotation.y = i16((a.headingYaw + HalfTurn) & 4095);
    Kart_StopMotion(b);
    // Both karts get the same state and the same speed, so any difference in how they rebound
    // comes from the contact itself.
    for (Driver* const d : {&a, &b}) {
        Driver_EnterDrivingState(d->kartInstance->thread, d);
        Kart_PointAlongWay(*d, Speed);
    }
    // Stops in the very frame of the contact, so that the first comparison below sees the speeds
    // right after the bump, before friction and gas have changed them.
    for (int i = 0; i < Second && !(a.kartFlags & KartFlag::Touched); ++i) scene.step();
    ASSERT_TRUE(a.kartFlags & KartFlag::Touched);
    for (int i = 0; i < 3; ++i) {
        // In a mirrored bump the velocities are opposite, so one must equal the other with its
        // sign turned. The check also covers two more frames, in which the karts move apart.
        EXPECT_NEAR(a.velocity.x, -b.velocity.x, 200) << i;
        EXPECT_NEAR(a.velocity.z, -b.velocity.z, 200) << i;
        scene.step();
    }
}

TEST(KartDrive, StartsInTheNextPlaceThatTheLevelHasElseInTheFirst) {
    KartScene scene(Oval);
    Driver& d = scene.kart(0);
    // Points into the level itself, so the changes below are what the spawn code gets to see.
    StartPosition* const places = Game().level->start;
    Game().race.gridSlots[0] = 4;
    std::fill(places + 4, std::end(Game().level->start), StartPosition{});
    // The kart has grid slot 4, and slots from 4 on are empty except 6. The search must pass 4 and
    // 5 and take 6, whose copied position cannot be mistaken for the first place.
    places[6] = places[2];
    Kart_PlaceAtSpawn(d, 0, 0);
    EXPECT_EQ(d.position.x >> 8, places[2].position.x);
    EXPECT_EQ(d.position.z >> 8, places[2].position.z);
    // Now nothing is left from slot 4 on, so the search has to fall back to slot 0.
    places[6] = {};
    Kart_PlaceAtSpawn(d, 0, 0);
    EXPECT_EQ(d.position.x >> 8, places[0].position.x);
    EXPECT_EQ(d.position.z >> 8, places[0].position.z);
    // Clears the position, or the check below would pass on what the last call left there. Without
    // a block to return to, this function uses the grid as well.
    d.position = {};
    Driver_PlaceAtSpawn(d, nullptr);
    EXPECT_EQ(d.position.x >> 8, places[0].position.x) << "and after a fall";
}

TEST(KartDrive, SteersLessAtLowSpeedAndNotWhenItStands) {
    KartScene scene(Oval);
    Driver& d = scene.kart(0);
    // Calls the heading step by itself, ten times, so that engine and friction cannot change the
    // speed in between. The scene runs two frames first, then heading and turn rate start at 0, so
    // no measurement inherits the turn of the one before.
    const auto turnAt = [&](i16 speed) {
        scene.run(2);
        d.headingYaw = 0;
        d.turnRate = 0;
        for (int i = 0; i < 10; ++i) {
            scene.hold(0, PadBit::Cross, 0);
            // Input, speed and ground contact are written again before each call, so that each of
            // the ten works under the same conditions.
            d.steerInput = 127;
            d.forwardSpeed = speed;
            d.kartFlags |= KartFlag::OnGround;
            d.steps[DriverSlot::Heading](nullptr, &d);
        }
        return int(d.turnRate);
    };
    const int full = turnAt(4000);
    EXPECT_EQ(turnAt(16), 0);
    // Steering fades in with the speed: 16 gives no turn, 392 about half and 4000 the full rate.
    EXPECT_NEAR(turnAt(392), full / 2, 8);
    // With a full rate of 0 the two checks above would pass without any steering at all.
    EXPECT_GT(full, 0);
}

// Returns the highest number of boosts in one slide. `pressAt`: the driver presses the boost button when fewer than this many ticks are left for a boost.
int boostsInSlide(int pressAt) {
    KartScene scene(Canyon);
    scene.boostAt = pressAt;
    Driver& d = scene.kart(0);
    int boosts = 0, most = 0;
    for (int frame = 0; frame < 20 * Second; ++frame) {
        scene.followLane(0, true);
        // A negative reserve counts as 0, so that a mere return to 0 does not look like a boost.
        const int before = std::max<int>(d.reserves, 0);
        scene.step();
        // The flag and the state describe the same slide, and they have to agree after each frame,
        // also in the one where it starts or ends.
        EXPECT_EQ(bool(d.kartFlags & KartFlag::Sliding), d.kartState == KartState::Drifting);
        // Leaving the slide starts the count anew, so `most` holds the best single slide and not
        // the sum of several. Within a slide, time that grows from one frame to the next can only
        // be a new boost, as it otherwise runs down.
        if (d.kartState != KartState::Drifting)
            boosts = 0;
        else if (d.reserves > before)
            most = std::max(most, ++boosts);
    }
    return most;
}
TEST(KartDrive, ASlideGivesThreeBoostsAtTheRightMoments) {
    // 200 ticks before the end is a good moment, and one slide then gives three boosts. A limit of
    // 0 leaves no moment in which to press.
    EXPECT_EQ(boostsInSlide(200), 3);
    EXPECT_EQ(boostsInSlide(1000), 0);  // pressed too early
    EXPECT_EQ(boostsInSlide(0), 0);
}

TEST(KartDrive, BoostsAddUpAndRunOut) {
    KartScene scene(Oval);
    Driver& d = scene.kart(0);
    scene.hold(0, PadBit::Cross);
    scene.run(3 * Second);
    Kart_AddTurbo(&d, 960, 0, 128);
    // Durations add up, 960 + 480 = 1440 ticks, while the speed stays that of the stronger boost.
    Kart_AddTurbo(&d, 480, 0, 0);
    EXPECT_EQ(d.reserves, 1440);
    EXPECT_EQ(d.turboSpeed, Kart_TurboSpeed(128)) << "a weaker one takes nothing away";
    // Under `AtLeast` the amount is a lower limit for the time that is left. 120 is below 1440, so
    // nothing is added.
    Kart_AddTurbo(&d, 120, TurboFlag::AtLeast | TurboFlag::Ground, 128);
    EXPECT_EQ(d.reserves, 1440) << "given in each frame, a boost must not grow";
    Kart_AddTurbo(&d, 120, TurboFlag::UpToAmount | TurboFlag::Ground, 2048);
    EXPECT_EQ(d.reserves, 1440);
    // A second takes 960 of the 1440 ticks, so the boost still has 480 left when the speed is
    // read. Four more seconds let it run out, and the extra speed must go with it.
    scene.run(Second);
    EXPECT_GT(d.forwardSpeed, d.stats.speedHigh + 4000);
    scene.run(4 * Second);
    EXPECT_EQ(d.reserves, 0);
    EXPECT_EQ(d.turboSpeed, 0);
}

TEST(KartDrive, OnlyABlueFireIsKeptForTheNextBoost) {
    g_settings.nfBlueFire = true;
    // Each pair holds the strength of the first boost and the one expected after the second, which
    // itself has strength 0. 384 is lost when its boost ends, while 2048 is carried over.
    for (const auto& [first, next] : {std::pair{384, 0}, {2048, 2048}}) {
        KartScene scene(Oval);
        Driver& d = scene.kart(0);
        scene.hold(0, PadBit::Cross);
        scene.run(3 * Second);
        Kart_AddTurbo(&d, 96, 0, first);
        // 96 ticks last three frames. The loop stops in the first frame with nothing left, so the
        // second boost follows at once, before the kart has driven on without one.
        for (int i = 0; i < 10 && d.reserves > 0; ++i) scene.run(1);
        ASSERT_EQ(d.reserves, 0);
        Kart_AddTurbo(&d, 480, 0, 0);
        EXPECT_EQ(d.turboSpeed, Kart_TurboSpeed(next)) << first;
    }
    g_settings.nfBlueFire = false;
}

TEST(KartDrive, TurboPads) {
    const struct {
        u32 touched;
        int reserves, speed;
    } cases[] = {{TerrainFlag::Turbo, 960, 3072}, {TerrainFlag::SuperTurbo, 120, 7168}, {0, 0, 0}};
    for (const auto& c : cases) {
        KartScene scene(Oval);
        Driver& d = scene.kart(0);
        for (int frame = 0; frame < 3; ++frame) {
            // Writes what the ground contact would report, as if the kart stood on the pad for
            // three frames. No frame runs in between, so no boost time is used up, and 960 after
            // three calls instead of 2880 shows that a pad does not add to its own boost.
            d.collisionResult = c.touched;
            Kart_CollideWithKarts(Game().threadBuckets[Bucket::Player].first, &d);
        }
        EXPECT_EQ(d.reserves, c.reserves);
        EXPECT_EQ(d.turboSpeed, c.speed);
    }
}

TEST(KartDrive, SoftGroundSlowsUnlessBoosted) {
    KartScene scene(Oval);
    Driver& d = scene.kart(0);
    // The speed on the road, without hits or boost, is the measure for the cases below.
    const int road = Kart_TopSpeed(d);
    // One tick left on either timer is enough to lower the limit to three quarters. Each timer
    // goes back to 0 before the next case, so that a single cause is measured at a time.
    for (i16 Driver::*const slower : {&Driver::clockTicks, &Driver::effectTimerA}) {  // after a hit by a clock, and when flattened
        d.*slower = 1;
        EXPECT_EQ(Kart_TopSpeed(d), road * 3 / 4);
        d.*slower = 0;
    }
    d.terrain = &Surface_For(Terrain::SoftGround1);
    EXPECT_LT(Kart_TopSpeed(d), road * 3 / 4);
    // A boost outweighs soft ground: the limit rises above even that of the road.
    Kart_AddTurbo(&d, 960, 0, 0);
    EXPECT_GT(Kart_TopSpeed(d), road);
}

// Returns how far the kart rises over the ground in two seconds, in whole units. `jumpRequest` is
// 1 for a spring and 2 for a high one. With 0 the kart leaves the ground by its own hop, if
// `buttons` asks for one.
int highest(int jumpRequest, u32 buttons) {
    KartScene scene(Oval);
    Driver& d = scene.kart(0);
    // The kart settles first, so that `ground` is its height at rest. The request comes after
    // this, or these frames would already use it up.
    scene.run(Second);
    const int ground = d.position.y;
    int top = 0;
    d.jumpRequest = u8(jumpRequest);
    for (int i = 0; i < 2 * Second; ++i) {
        scene.hold(0, i & 1 ? 0 : buttons);  // only a new press makes a kart hop
        scene.step();
        top = std::max(top, d.position.y - ground);
    }
    EXPECT_EQ(d.jumpRequest, 0) << "a spring throws a kart up once";
    return top >> 8;
}
TEST(KartDrive, HopsAndSprings) {
    const int hop = highest(0, PadBit::L1), spring = highest(1, 0), high = highest(2, 0);
    EXPECT_GT(hop, 20);
    EXPECT_GT(spring, hop);
    // Relative limits keep the order of hop, spring and high spring without tying the test to
    // exact heights.
    EXPECT_GT(high, spring * 2);
}

// Ticks of boost after accelerating in the last `gasFrames` frames before the green light. A hop must not release the kart.
int startBoost(int gasFrames) {
    KartScene scene(Oval, 2);
    Driver& d = scene.kart(1);
    // The kart has to be put into the revving state by hand, as this test begins before the green
    // light.
    Driver_EnterRevvingState(d.kartInstance->thread, &d);
    const LVec3 place = d.position;
    constexpr int Wait = 3 * Second;
    for (int frame = 0; frame < Wait; ++frame) {
        // Counts down in ticks, from 90 * 32 = 2880 in the first frame to 32 in the last. It
        // becomes 0 only after the loop, so the light stays red for all of these frames.
        Game().startCountdown = (Wait - frame) * 32;
        // With 10 gas frames the button is down from frame 80 to 89, and with 0 not at all. The
        // hop button is pressed in frame 30 alone.
        scene.hold(1, (frame >= Wait - gasFrames ? u32(PadBit::Cross) : 0) | (frame == Second ? u32(PadBit::L1) : 0));
        scene.step();
    }
    EXPECT_EQ(d.kartState, KartState::Revving);
    EXPECT_EQ(d.position.x, place.x);
    Game().startCountdown = 0;
    scene.hold(1, PadBit::Cross);
    // The first frame after the green light both releases the kart and pays out the boost, so
    // `reserves` has to be read right after it.
    scene.step();
    EXPECT_EQ(d.kartState, KartState::Driving);
    return d.reserves;
}
TEST(KartDrive, ReadyAtTheStart) {
    EXPECT_EQ(startBoost(0), 0);
    EXPECT_GT(startBoost(10), 400);
    EXPECT_EQ(startBoost(80), 0);  // the engine was revved too high
}

TEST(KartDrive, TheGasComesBackAfterABadStart) {
    KartScene scene(Oval);
    Driver& d = scene.kart(0);
    // Sets the block that a bad start leaves behind. Four frames of 32 ticks make 128, less than
    // 192, so the gas must not work yet, and two seconds later it must work as usual.
    d.revBlock = 192;
    scene.hold(0, PadBit::Cross);
    scene.run(4);
    EXPECT_EQ(d.forwardSpeed, 0);
    scene.run(2 * Second);
    EXPECT_GT(d.forwardSpeed, 8000);
}

TEST(KartDrive, KartsThatMeetPart) {
    KartScene scene(Oval, 2);
    Driver &a = scene.kart(0), &b = scene.kart(1);
    scene.run(Second);
    const LVec3 middle{(a.position.x + b.position.x) / 2, a.position.y, (a.position.z + b.position.z) / 2};
    a.position = b.position = middle;
    // 40 units apart the two karts overlap, so they must be pushed away from each other even
    // without any speed. The first one also drives towards the second.
    b.position.x += 40 << 8;
    a.velocity.x = 6000;
    // Speed and angles are kept next to the velocity and have to be brought in line with it, or
    // the kart would go on with the old ones.
    Kart_VelocityToSpeedAngles(a);
    scene.run(Second);
    const int x = (a.position.x - b.position.x) >> 8, z = (a.position.z - b.position.z) >> 8;
    // Compares squares and so needs no root: at least 60 units must lie between the karts, which
    // began 40 apart.
    EXPECT_GE(x * x + z * z, 60 * 60);
    EXPECT_GT(b.position.x, middle.x + (45 << 8)) << "it was pushed on";
}

void standOnSlope(bool sixtyFrames) {
    KartScene scene(Hills, 1, sixtyFrames);
    Driver& d = scene.kart(0);
    // These steps are not scaled with the frame rate, so at sixty frames the kart drives for six
    // seconds instead of twelve and may stop at another place of the course.
    for (int frame = 0; frame < 12 * Second; ++frame) {
        scene.followLane(0);
        scene.step();
    }
    scene.hold(0, PadBit::Square);
    while (d.forwardSpeed > 0) scene.step();
    scene.hold(0, 0);
    // Time to come to rest after the brake. The place is taken after this, since the last bit of
    // rolling is allowed.
    scene.run(3 * Second);
    const LVec3 place = d.position;
    scene.run(10 * Second);
    EXPECT_EQ(d.kartState, KartState::Standing);
    // Compares the raw positions, so even a creep of 1/256 unit in ten seconds would be noticed.
    EXPECT_EQ(std::memcmp(&place, &d.position, sizeof place), 0);
    scene.hold(0, PadBit::Cross);
    scene.run((sixtyFrames ? 4 : 2) * Second);
    EXPECT_GT(d.forwardSpeed, 8000);
}
TEST(KartDrive, StandsStillOnASlopeAndDrivesOff) {
    standOnSlope(false);
    standOnSlope(true);
}

TEST(KartDrive, SlidesAlongAWall) {
    for (const int turnFrames : {14, 17, 20}) {  // frames of steering towards the wall, which decide the angle of the hit
        KartScene scene(Oval);
        Driver& d = scene.kart(0);
        scene.hold(0, PadBit::Cross);
        scene.run(2 * Second);
        scene.hold(0, PadBit::Cross, 255);
        scene.run(turnFrames);
        scene.hold(0, PadBit::Cross);
        int touched = -1, slowest = 0x7FFF;
        // Runs for 24 frames from the first contact, that frame included, or gives up after six
        // seconds without one. After a touch in frame 30 the last frame is 53.
        for (int frame = 0; frame < 6 * Second && (touched < 0 || frame < touched + 24); ++frame) {
            scene.step();
            if (d.kartFlags & KartFlag::OnWall && touched < 0) touched = frame;
            if (touched >= 0) slowest = std::min<int>(slowest, d.speed);
        }
        EXPECT_GE(touched, 0);
        // The lowest speed shows that the wall did not stop the kart, and the forward speed after
        // the last frame that it got going again.
        EXPECT_GT(slowest, 1500) << turnFrames;
        EXPECT_GT(d.forwardSpeed, 5000) << turnFrames;
    }
}

// Mean speed of a kart that touches the wall and continues to steer into it.
static i32 scrapingSpeed(bool sixtyFrames) {
    constexpr int Left = 0, Right = 255;
    KartScene scene(Oval, 1, sixtyFrames);
    const int second = sixtyFrames ? 2 * Second : Second;
    // Takes seconds of game time and leaves the pad as it is, so the steering of the last call
    // also holds while the speed is measured.
    const auto drive = [&](int steering, int seconds) {
        scene.hold(0, PadBit::Cross, steering);
        scene.run(seconds * second);
    };
    // Straight on to full speed, then to the right and back to the left, which presses the kart
    // against the wall.
    drive(128, 6);
    drive(Right, 1);
    drive(Left, 2);
    i64 sum = 0;
    int touches = 0;
    for (int frame = 0; frame < 3 * second; ++frame) {
        scene.step();
        sum += scene.kart(0).speed;
        touches += (scene.kart(0).kartFlags & KartFlag::OnWall) != 0;
    }
    // Without this a kart that missed the wall would give a fine mean speed and prove nothing.
    EXPECT_GT(touches, Second);
    // Divides by the number of frames, so the mean does not depend on the rate.
    return i32(sum / (3 * second));
}

TEST(KartDrive, ScrapingCostsAsMuchAtBothFrameRates) {
    const i32 slow = scrapingSpeed(false);
    EXPECT_GT(slow, 5000);
    // The rates may differ by a twentieth. A loss taken once a frame, whatever its length, would
    // cost about twice as much at sixty frames.
    EXPECT_NEAR(scrapingSpeed(true), slow, slow / 20);
}

TEST(KartDrive, TheMaskBringsBackAFallenKart) {
    for (const bool isProtected : {false, true}) {
        KartScene scene(Canyon);
        Driver& d = scene.kart(0);
        scene.hold(0, PadBit::Cross);
        scene.run(2 * Second);
        d.fruitCount = 5;
        // Far more than the test can use up: three seconds take 2880 ticks. If the reserve is 0
        // after that, the fall itself has ended the boost.
        d.reserves = 9000;
        if (isProtected) d.kartFlags |= KartFlag::MaskOn;
        d.position.y += 4000 << 8;  // far away from the track, so that the kart falls
        d.position.x += 30000 << 8;
        d.groundLatch = 0;
        scene.run(3 * Second);
        // Three seconds after the jump the kart hangs under the mask, and two fruit are gone
        // unless it had a mask of its own. Two more seconds later it must drive again, with the
        // gas still held.
        EXPECT_EQ(d.kartState, KartState::MaskGrabbed);
        EXPECT_EQ(d.fruitCount, isProtected ? 5 : 3) << "under a mask of his own nobody loses any";
        EXPECT_EQ(d.reserves, 0) << "the boost is over";
        scene.run(2 * Second);
        EXPECT_EQ(d.kartState, KartState::Driving);
        EXPECT_FALSE(d.kartInstance->thread->flags & ThreadFlag::NoContact) << "others can touch the kart again";
        EXPECT_TRUE(d.kartFlags & KartFlag::OnGround);
        EXPECT_GT(d.forwardSpeed, 5000);
    }
}

TEST(KartDrive, ALongFlightOverTheRoadIsNoFall) {
    KartScene scene(Canyon);
    Driver& d = scene.kart(0);
    scene.hold(0, PadBit::Cross);
    scene.run(2 * Second);
    d.position.y += 300 << 8;
    d.groundLatch = 0;
    scene.step();
    // Puts the time in the air at its limit instead of waiting for it. While the kart still moves
    // over the road, this alone must not call the mask.
    d.airTime = LongestAirTime;
    scene.run(3);
    EXPECT_TRUE(d.kartFlags & KartFlag::Airborne);
    EXPECT_EQ(d.kartState, KartState::Driving);
    // With equal positions the kart seems not to have moved since the last frame. Together with
    // the long time in the air this counts as stuck, and the mask comes.
    d.previousPosition = d.position;
    scene.step();
    EXPECT_EQ(d.kartState, KartState::MaskGrabbed) << "it has got stuck there";
}

TEST(KartDrive, AFallenKartHasRoomForTheCameraBehindIt) {
    constexpr int Harbour = 3, Room = 200, MostAbove = 32;  // MostAbove: of the ground behind the kart over the kart, which the mask holds in the air
    const TestLevelDisc disc("played");
    KartScene scene(Harbour);
    Driver& d = scene.kart(0);
    for (u32 i = 0; i < Game().level->checkpointCount; ++i) {
        // A made-up block is enough here: of its fields only the checkpoint is set, and the spawn
        // code puts the kart at that one.
        LevelBlock ground{};
        ground.checkpoint = u8(i);
        Driver_PlaceAtSpawn(d, &ground);
        const SinCos way = Math_SinCos(d.rotation.y);
        const i32 height = d.position.y >> 8;
        // Looks for ground 200 units behind the kart, against the direction it faces. At angle 0
        // the sine is 0 and the cosine 4096, so the point is (x, z - 200). It may lie up to 400
        // units above or below the kart.
        const CollQuery& behind = Coll_SearchColumn({(d.position.x >> 8) - way.sine * Room / 4096, height, (d.position.z >> 8) - way.cosine * Room / 4096},
                                                    {.above = 400, .below = 400, .excluded = 0});
        // Where no ground is found the height counts as 0 and passes, since only a rise behind the
        // kart would be in the camera's way.
        EXPECT_LT(behind.quadHits ? behind.hitPoint.y - height : 0, MostAbove) << "checkpoint " << i;
    }
}

TEST(KartDrive, AFallenKartComesBackWhereItLeftTheTrack) {
    constexpr int Harbour = 3;
    for (const bool inHub : {false, true}) {
        KartScene scene(Harbour);
        if (inHub) Game().gameMode |= GameMode::Hub;
        LevelMesh& mesh = *Game().level->mesh;
        // Takes away the checkpoints that the spawn code could go by: in a hub from all blocks,
        // otherwise from those with the `FallOrGrid` flag. The kart must then come back near the
        // place where it was last on the track.
        for (u32 i = 0; i < mesh.blockCount; ++i) {
            LevelBlock& block = mesh.blocks.get()[i];
            if (inHub)
                block.checkpoint = 0;  // in a hub this byte has HubZone bits
            else if (block.quadFlags & QuadFlag::FallOrGrid)
                block.checkpoint = 255;  // 255: no checkpoint, as on some custom tracks
        }
        Driver& d = scene.kart(0);
        for (int frame = 0; frame < 4 * Second; ++frame) scene.followLane(0), scene.step();
        const LVec3 before = d.position;
        d.position = {0, 0, 0};  // over the sea inside the course
        // With the pad released the kart stays where the mask sets it down, so its state is
        // `Standing` and its position can be compared with the one before the fall.
        scene.hold(0, 0);
        scene.run(4 * Second);
        EXPECT_EQ(d.kartState, KartState::Standing);
        EXPECT_LT(std::abs(d.position.x - before.x) >> 8, 1000) << inHub;
        EXPECT_LT(std::abs(d.position.z - before.z) >> 8, 1000) << inHub;
    }
}

TEST(KartDrive, EveryHitEndsInDriving) {
    // Each way into a hit, with the number of fruit that it costs. Starting from 9, a spin leaves
    // 8, being blown up 6, being removed 7 and a bump all 9.
    const std::pair<Fn<DriverStep>, int> entries[] = {
        {callback<Kart_EnterSpinState>, 1}, {callback<Kart_EnterBlownUpState>, 3}, {callback<Kart_EnterRemovedState>, 2}, {callback<Kart_EnterBumpedState>, 0}};
    for (const auto& [entry, fruit] : entries) {
        KartScene scene(Oval);
        Driver& d = scene.kart(0);
        scene.hold(0, PadBit::Cross);
        scene.run(2 * Second);
        d.stateTimer = d.clockTicks = 960;
        d.fruitCount = 9;
        // The next step runs the callback in this slot, so the hit begins within the normal order
        // of a frame, as it would in a race.
        d.steps[DriverSlot::EnterState] = entry;
        scene.step();
        EXPECT_NE(d.kartState, KartState::Driving);
        // Six seconds cover the hit itself and the way back to speed. The clock's effect, set to
        // one second above, has to be over by then too.
        for (int frame = 0; frame < 6 * Second; ++frame) {
            scene.followLane(0);
            scene.step();
        }
        EXPECT_EQ(d.kartState, KartState::Driving);
        EXPECT_GT(d.forwardSpeed, 8000);
        EXPECT_EQ(d.clockTicks, 0);
        EXPECT_EQ(d.fruitCount, 9 - fruit);
    }
}

TEST(KartDrive, ARacerWhoSpinsOutSaysSo) {
    KartScene scene(Oval);
    VoiceLine_Init();
    VoiceLine_SetEnabled(true);
    scene.run(3 * Second);
    scene.kart(0).steps[DriverSlot::EnterState] = callback<Kart_EnterSpinState>;
    scene.step();
    // The queue holds a bit for each kind of line and character. Checking for equality also makes
    // sure that no other line was queued for this racer.
    EXPECT_EQ(Globals().voiceLineQueuedKinds[Globals().characterIds[0]], 1u << ids::VoiceLine::Spins);
    VoiceLine_SetEnabled(false);
}

TEST(KartDrive, NoTyreSquealsWithoutGround) {
    for (DriverStep* const entry : {Kart_EnterRemovedState, Kart_EnterCarriedState, Kart_EnterGateState, Kart_EnterWarpPadState}) {
        KartScene scene(Oval);
        Driver& d = scene.kart(0);
        // A made-up handle stands for a skid sound that is playing. Each of these states takes the
        // kart off the ground, so entering one has to stop the sound and clear the handle.
        d.loopHandles[KartLoop::Skid] = 1;
        entry(d.kartInstance->thread, &d);
        EXPECT_EQ(d.loopHandles[KartLoop::Skid], 0u);
        EXPECT_TRUE(d.steps[DriverSlot::EngineSound]) << "the engine would go on as it sounded before";
    }
}

TEST(KartDrive, AWarpThatLeadsNowhereGivesTheKartBack) {
    KartScene scene(Oval);
    Driver& d = scene.kart(0);
    // Starts the engine by hand, so that there is a sound which the warp has to end.
    Sound_StartEngine(Kart_EngineSoundId(&d), Sound_Word(0));
    d.steps[DriverSlot::EnterState] = callback<Kart_EnterWarpPadState>;
    scene.run(2 * Second);
    EXPECT_TRUE(d.kartInstance->flags & InstanceFlag::Hidden);
    // False means that no engine sound was left to update.
    EXPECT_FALSE(Sound_UpdateEngine(Kart_EngineSoundId(&d), Sound_Word(0)));
    // Puts the kart back into driving without a new level. Entering this state has to undo what
    // the warp did: the kart is shown, touches the ground and drives off.
    d.steps[DriverSlot::EnterState] = callback<Driver_EnterDrivingState>;
    scene.hold(0, PadBit::Cross);
    scene.run(2 * Second);
    EXPECT_FALSE(d.kartInstance->flags & InstanceFlag::Hidden);
    EXPECT_FALSE(d.kartFlags & KartFlag::Contact);
    EXPECT_TRUE(d.kartFlags & KartFlag::OnGround);
    EXPECT_GT(d.forwardSpeed, 5000);
}

TEST(KartDrive, SpinsGoOnceRoundAndEndInTheDrivingDirection) {
    constexpr i32 Nearly = 100;
    for (const bool sixtyFrames : {false, true})
        for (const i32 aside : {-60, 0, 60}) {  // angle at which a slide or a turn has left the body
            KartScene scene(Oval, 1, sixtyFrames);
            Driver& d = scene.kart(0);
            scene.hold(0, PadBit::Cross);
            scene.run((sixtyFrames ? 2 : 1) * Second);
            // Sets the body apart from the driving direction. The mask keeps the angle in range:
            // heading 10 with -60 gives -50, which becomes 4046.
            d.yawShown = i16((d.headingYaw + aside) & 4095);
            d.stateTimer = 960;
            d.steps[DriverSlot::EnterState] = callback<Kart_EnterSpinState>;
            i32 furthest = 0;
            // The spin begins in this step. Without it the state would still be `Driving` and the
            // loop below would end before its first round.
            scene.step();
            for (; d.kartState != KartState::Driving; scene.step()) furthest = std::max(furthest, std::abs(i32(d.driftAngle)));
            // A full turn passes the half turn at 2048, so the largest angle has to come near it.
            // A body that swung out and back again would stay lower.
            EXPECT_GT(furthest, 1800) << aside;
            EXPECT_LT(std::abs(d.slideAngle), Nearly) << aside;
        }
}

TEST(KartDrive, HillsGiveSpeedAndTakeSome) {
    KartScene scene(Hills);
    const Driver& d = scene.kart(0);
    i32 slowest = 0x7FFF, fastest = 0;
    for (int frame = 0; frame < 30 * Second; ++frame) {
        scene.followLane(0);
        scene.step();
        // Leaves out the start, where the speed is low for another reason, and the frames in the
        // air, where no slope acts on the kart.
        if (frame < 5 * Second || !(d.kartFlags & KartFlag::OnGround)) continue;
        slowest = std::min<i32>(slowest, d.forwardSpeed);
        fastest = std::max<i32>(fastest, d.forwardSpeed);
    }
    EXPECT_GT(fastest, d.stats.speedLow + 512);
    // Downhill the kart may go faster than `speedLow`, but not beyond the upper end of its speed
    // band.
    EXPECT_LE(fastest, d.stats.bandBase + d.stats.bandWidth);
    EXPECT_LT(slowest, d.stats.speedLow - 512);
    EXPECT_GT(slowest, 9000);
}

TEST(KartDrive, ComesCloserToTheFinish) {
    KartScene scene(Canyon);
    Driver& d = scene.kart(0);
    // The distance to the finish is counted in eighths of the unit that checkpoints use, so the
    // lap is scaled to match.
    const i32 lap = Game().level->checkpoints->distance * 8;
    int backward = 0, wrongWay = 0, before = -1;
    i64 sum = 0;
    for (int frame = 0; frame < 36 * Second; ++frame) {
        scene.followLane(0);
        scene.step();
        Kart_UpdateTrackDistance(&d);
        int change = before < 0 ? 0 : before - d.distanceToFinish;
        // At the finish the distance jumps from nearly 0 to nearly a lap. With a lap of 40000,
        // going from 100 to 39950 gives -39850, and adding the lap turns this into the true 150.
        // The next line does the same for a crossing backwards.
        if (change < -lap / 2) change += lap;
        if (change > lap / 2) change -= lap;
        // Small steps back of up to 200 are let through, so that only a real jump in the distance
        // counts.
        backward += change < -200;
        wrongWay += (d.kartFlags & KartFlag::WrongWay) != 0;
        sum += change;
        before = d.distanceToFinish;
    }
    EXPECT_EQ(backward, 0);
    EXPECT_EQ(wrongWay, 0);
    EXPECT_GT(sum, lap);
}

TEST(KartDrive, OnlyAKartThatFacesBackIsOnTheWrongWay) {
    constexpr i32 Speed = 6000, Ahead = 0, Back = 2048;
    KartScene scene(Canyon);
    Driver& d = scene.kart(0);
    const i32 along = d.headingYaw;
    // Sets the facing and the motion of the kart apart from each other, both relative to the
    // heading at the start, which points along the track. The calls share one kart, so the flag
    // from the first one has to be cleared again by the next.
    const auto isWrong = [&](i32 facing, i32 motion) {
        const SinCos way = Math_SinCos(along + motion);
        d.headingYaw = i16((along + facing) & 4095);
        d.speed = Speed;
        d.velocity = {way.sine * Speed / 4096, 0, way.cosine * Speed / 4096};
        Kart_UpdateTrackDistance(&d);
        return (d.kartFlags & KartFlag::WrongWay) != 0;
    };
    EXPECT_TRUE(isWrong(Back, Back));
    EXPECT_FALSE(isWrong(Ahead, Back)) << "the kart bounced back";
    EXPECT_FALSE(isWrong(Back, Ahead)) << "the kart spins";
    EXPECT_FALSE(isWrong(Ahead, Ahead));
}

TEST(KartDrive, FlamesAndMaskComeAndGo) {
    KartScene scene(Oval);
    Driver& d = scene.kart(0);
    // One zeroed record stands in for each model, so that flames and mask find an entry whatever
    // index they look up.
    auto* const model = static_cast<ModelRecord*>(AllocMem(sizeof(ModelRecord)));
    std::memset(static_cast<void*>(model), 0, sizeof *model);
    std::fill(std::begin(Game().modelTable), std::end(Game().modelTable), model);
    // Taken before anything is born. At the end both counts must be back, or an instance or a
    // thread was left over.
    const i32 instances = Pool_Of(PoolId::Instance).takenList.count, threads = Pool_Of(PoolId::Thread).freeList.count;
    // Runs the threads of the flames and of the mask after each step and then destroys the dead
    // ones, without which the pools would not get their entries back.
    const auto run = [&](int frames) {
        while (frames-- > 0) {
            scene.step();
            for (const int bucket : {Bucket::Turbo, Bucket::Other}) Thread_RunTree(Game().threadBuckets[bucket].first);
            Thread_DestroyDeadInBuckets();
        }
    };
    scene.hold(0, PadBit::Cross);
    Kart_AddTurbo(&d, 960, 0, 256);
    // A second boost during the first must lengthen the flames that are there and not give birth
    // to another thread.
    Kart_AddTurbo(&d, 960, 0, 0);
    ASSERT_TRUE(Kart_BirthMaskWeapon(&d, true));
    run(5);
    Thread* const flame = Game().threadBuckets[Bucket::Turbo].first;
    ASSERT_TRUE(flame);
    EXPECT_FALSE(flame->sibling) << "one pair of flames a kart";
    EXPECT_FALSE(flame->instance->flags & InstanceFlag::Hidden);
    // References into the two instances of the flame thread. They are good only while it lives, so
    // they are not read after the long run below.
    const LVec3 &left = flame->instance->matrix.t, &right = Thread_Object<TurboFlame>(flame)->second->matrix.t, &kart = d.kartInstance->matrix.t;
    EXPECT_NEAR(Math_LengthFixed(left.x - right.x, left.y - right.y, left.z - right.z), 36, 1);
    // The sum of both sides is twice the middle, so the flames lie evenly on either side of the
    // kart's own position.
    EXPECT_NEAR(left.x + right.x, 2 * kart.x, 1) << "their models lie behind the kart themselves";
    EXPECT_NEAR(left.z + right.z, 2 * kart.z, 1);
    EXPECT_TRUE(d.kartFlags & KartFlag::MaskOn);
    run(10 * Second);
    EXPECT_FALSE(Game().threadBuckets[Bucket::Turbo].first);
    EXPECT_FALSE(d.kartFlags & KartFlag::MaskOn);
    EXPECT_EQ(Pool_Of(PoolId::Instance).takenList.count, instances);
    EXPECT_EQ(Pool_Of(PoolId::Thread).freeList.count, threads);
}

TEST(KartStats, ClassesAndSetupLevels) {
    KartScene scene(Oval);
    i32 levels[5], low, high;
    for (int stat = 0; stat < KartSetupCount; ++stat) {
        ASSERT_EQ(KartStat_Thresholds(stat, levels), 1);
        EXPECT_TRUE(std::is_sorted(levels, levels + 5));
        ASSERT_TRUE(KartStat_ClassRange(stat, low, high));
        // The range of the classes goes from the first to the fourth of the five levels, and the
        // fifth lies outside it.
        EXPECT_EQ(low, levels[0]);
        EXPECT_EQ(high, levels[3]);
        EXPECT_EQ(Kart_ReadPhysStat(&scene.kart(0), stat), Kart_PhysStatForClass(stat, 0));
    }
    // An index past the last stat is refused with 0, and -1 in the first entry marks the levels as
    // not valid.
    EXPECT_EQ(KartStat_Thresholds(KartSetupCount, levels), 0);
    EXPECT_EQ(levels[0], -1);
}
}  // namespace

TEST(KartDrive, TheFastClassIsForEverybody) {
    KartScene scene(Oval, 2);
    const i32 before = g_settings.speedClass;
    Game().gameMode = GameMode::Arcade;
    for (const int seat : {0, 1}) {
        Driver& d = scene.kart(seat);
        // Indexed by the speed class. The stats have to be applied again after each change, since
        // the kart works with its own copy of them.
        i32 speeds[2];
        for (const int fast : {0, 1}) {
            g_settings.speedClass = fast;
            Kart_ApplyStats(&d);
            speeds[fast] = d.stats.speedHigh;
        }
        // A fifth more in whole numbers, for example 15000 becomes 18000, and alike for both
        // seats.
        EXPECT_EQ(speeds[1], speeds[0] * 6 / 5) << seat;
    }
    g_settings.speedClass = before;
}

TEST(KartDrive, PipHasHisOwnConstantsInAnAdventureToo) {
    constexpr i32 Own = 15400;
    KartScene scene(Oval);
    Driver& d = scene.kart(0);
    const Settings settings = g_settings;
    g_settings.pipStats = 1;
    Globals().characterIds[0] = i16(num(CharacterId::PipFlipper));
    for (const u32 mode : {GameMode::Arcade, GameMode::Adventure}) {
        Game().gameMode = mode;
        // Clears the value first, or the second mode would pass on what the first one left.
        d.stats.speedHigh = 0;
        Kart_ApplyStats(&d);
        EXPECT_EQ(d.stats.speedHigh, Own) << mode;
    }
    g_settings = settings;
}
