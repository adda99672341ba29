// How karts on the test disc's courses are shown.
#include "core/ids/geometry.h"
#include "core/ids/kart.h"
#include "core/ids/object.h"
#include "core/ids/pad.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/surface.h"
#include "game/world/kart/kart_body.h"
#include "game/world/kart/kart_states.h"
#include "game/world/weapons/mask.h"
#include "tests/support/weapon_scene.h"

#include <algorithm>
#include <cstdlib>
#include <gtest/gtest.h>

using namespace ids;

namespace {
constexpr int Oval = 0, Hills = 1;
// Frames in a second at 30 frames; scenes at 60 run twice as many.
constexpr int Second = 30;

// A model without corners, whose animations have ten frames each.
ModelRecord* animatedModel(u32 animations) {
    // Keeps record, detail level, table and animation in one block, so the pointers between them
    // stay valid as long as the block does.
    struct Model {
        ModelRecord record;
        ModelLod lod;
        ConsolePtr<ModelAnimation> table[8];
        ModelAnimation animation;
    };
    Model& model = *new (AllocMem(sizeof(Model))) Model{};
    model.animation.frameCount = 10;
    // The eight table entries share one animation. The count passed in must therefore not exceed
    // eight.
    std::fill(std::begin(model.table), std::end(model.table), &model.animation);
    model.lod.animationCount = animations, model.lod.animations = model.table;
    model.record.lodCount = 1, model.record.lods = &model.lod;
    return &model.record;
}

struct Flight {
    bool sixtyFrames;
    int waits;  // frames before the flight, since at 60 frames a second the body's shape is chosen in every other frame
    bool high;  // thrown up by a spring, else the kart hops
};
// Runs hops and spring jumps at both frame rates. The extra waiting frame shifts the take-off, so
// both halves of the two-frame rhythm at 60 are covered.
TEST(KartBody, TheBodyMovesSmoothlyInAFlightAndHardLandingsSqueezeIt) {
    constexpr i16 Squeezed = 5, HighNose = 280;
    for (const auto& [sixtyFrames, waits, high] :
         {Flight{false, 0, false}, {true, 0, false}, {true, 1, false}, {false, 0, true}, {true, 0, true}, {true, 1, true}}) {
        SCOPED_TRACE(testing::Message() << sixtyFrames << ' ' << waits << ' ' << high);
        KartScene scene(Oval, 1, sixtyFrames);
        Driver& d = scene.kart(0);
        const Instance& kart = *d.kartInstance;
        d.kartInstance->model = animatedModel(Squeezed + 1);
        scene.run((sixtyFrames ? 2 : 1) * Second + waits);
        d.jumpRequest = high ? 2 : 0;
        scene.hold(0, high ? 0 : PadBit::L1);
        // One frame at 30 and two at 60, so the take-off is checked after the same time.
        scene.run(1 + sixtyFrames);
        EXPECT_EQ(d.squash, -800);

        i32 stretch = d.bodyScale.y, nose = 0;
        for (scene.step(); d.kartFlags & KartFlag::Airborne; scene.step()) {
            const i32 rise = kart.matrix.m[1][2];
            // Zero means that there is no earlier value yet. The nose may sink again only after it
            // has passed 280.
            EXPECT_TRUE(rise > nose || !nose || nose > HighNose) << "the nose rises in every frame";
            EXPECT_TRUE(d.bodyScale.y >= stretch || d.squash <= 0) << "a stretched body doesn't tremble";
            EXPECT_EQ(kart.animIndex, 0);
            nose = rise, stretch = d.bodyScale.y;
        }
        EXPECT_GT(nose, HighNose / 2);
        // Checked in the first frame on the ground: a landing from a spring plays the squeezed
        // animation, one from a hop doesn't.
        EXPECT_EQ(kart.animIndex, high ? Squeezed : 0);
        scene.run(sixtyFrames);
        EXPECT_LT(d.squash, -1000);
    }
}

TEST(KartBody, HangsUprightAndInShapeBelowTheMask) {
    for (const bool sixtyFrames : {false, true}) {
        KartScene scene(Oval, 1, sixtyFrames);
        Driver& d = scene.kart(0);
        d.position.y += 4000 * 256;
        scene.run((sixtyFrames ? 2 : 1) * Second);
        // Makes sure that the kart falls fast enough before the mask takes it; from a slow fall
        // the checks below would prove little.
        ASSERT_LT(d.velocity.y, -10000);
        // 2896 is about 4096 * 0.707, so the kart leans by 45 degrees. It has to be upright after
        // the very first step.
        d.upVector = d.upShown = {2896, 2896, 0};
        Kart_UseMask(d.kartInstance->thread, &d);
        for (int frame = 0; frame < Second; ++frame) {
            scene.step();
            EXPECT_GE(d.bodyScale.y, 0) << "no landing squeezes the body";
            EXPECT_EQ(d.kartInstance->matrix.m[1][1], 4096) << frame;
        }
    }
}

TEST(KartBody, ASquashedKartGetsItsShapeBackBitByBit) {
    KartScene scene(Oval);
    Driver& d = scene.kart(0);
    scene.run(Second);
    // One second at 32 time units per frame. The loop lasts three, which leaves two for the body
    // to get its shape back.
    d.effectTimerA = Second * 32;
    i32 widest = 0;
    for (int frame = 0; frame < 3 * Second; ++frame) {
        const i32 width = d.bodyScale.x;
        scene.step();
        // With at most 160 per frame, going from 0 to more than 1000 takes at least seven frames,
        // so neither squashing nor recovery can happen in one jump.
        EXPECT_LE(std::abs(d.bodyScale.x - width), 160) << frame;
        widest = std::max<i32>(widest, d.bodyScale.x);
    }
    EXPECT_GT(widest, 1000);
    EXPECT_EQ(d.bodyScale.x, 0);
}

// Compares how far the real up vector and the shown one turn from frame to frame on a hilly
// course. The largest shown turn has to be less than half of the largest real one.
TEST(KartBody, IsShownWithoutTheTwitchesOfItsWheelsOnTheGround) {
    for (const bool sixtyFrames : {false, true}) {
        KartScene scene(Hills, 1, sixtyFrames);
        const Driver& d = scene.kart(0);
        const auto turned = [](const SVec3& a, const SVec3& b) { return Math_LengthFixed(a.x - b.x, a.y - b.y, a.z - b.z); };
        i32 most = 0, mostShown = 0;
        for (int frame = 0; frame < 20 * Second; ++frame) {
            const SVec3 up = d.upVector, shown = d.upShown;
            scene.followLane(0);
            scene.step();
            // The first second is driven but not measured, so the start doesn't count.
            if (frame < Second) continue;
            most = std::max(most, turned(d.upVector, up)), mostShown = std::max(mostShown, turned(d.upShown, shown));
        }
        // A shown vector that never moves would pass the next check too.
        EXPECT_GT(mostShown, 0);
        EXPECT_LT(mostShown, most / 2) << sixtyFrames;
    }
}

TEST(KartBody, TheBodyTurnsOnFromTheAngleOfASlide) {
    constexpr i32 MostTurn = 330;  // within 1/30 s: a spin, and what the kart itself turns
    const Fn<DriverStep> entries[] = {callback<Kart_EnterBumpedState>, callback<Kart_EnterSpinState>, callback<Driver_EnterHeldState>};
    for (const Fn<DriverStep> entry : entries) {
        KartScene scene(Oval);
        Driver& d = scene.kart(0);
        // Drives until the slide is wide enough, for 20 seconds at most; the assertion below
        // catches a slide that never came.
        for (int frame = 0; frame < 20 * Second && std::abs(d.slideAngle) < 200; ++frame) {
            scene.followLane(0, true);
            scene.step();
        }
        ASSERT_GE(std::abs(d.slideAngle), 200);
        const bool spins = entry == callback<Kart_EnterSpinState>;
        d.stateTimer = 320;
        d.steps[DriverSlot::EnterState] = entry;
        scene.hold(0, PadBit::Cross);
        for (int frame = 0; frame < 2 * Second; ++frame) {
            const i32 before = d.yawShown;
            scene.step();
            // The signed difference wraps round, so a step across the full turn counts as a small
            // one. Without a spin, half the limit applies: 165.
            EXPECT_LE(std::abs(Angle_Signed(d.yawShown - before)), spins ? MostTurn : MostTurn / 2) << frame;
        }
    }
}

TEST(KartBody, StaysInTheWaterWhereOnlyTheGroundIsTouched) {
    KartScene scene(Oval);
    Driver& d = scene.kart(0);
    // Clears or sets the flag as the collision would, updates the pose and reads the same flag
    // again. The wake has to grow exactly when the kart counts as in the water.
    const auto isInWater = [&d](i32 height, i32 ground, bool touchesSurface) {
        u32& flags = d.kartInstance->flags;
        flags = touchesSurface ? flags | InstanceFlag::WaterSplit : flags & ~InstanceFlag::WaterSplit;
        d.position.y = height * 256;
        d.terrain = &Surface_For(ground);
        const i16 before = d.wake;
        Kart_UpdateBodyPose(d.kartInstance->thread, &d);
        EXPECT_EQ(d.wake > before, bool(flags & InstanceFlag::WaterSplit)) << height;
        return bool(flags & InstanceFlag::WaterSplit);
    };
    EXPECT_FALSE(isInWater(-40, Terrain::Water, false)) << "there may be no surface above the kart";
    EXPECT_TRUE(isInWater(-8, Terrain::Water, true));
    // The same input as in the first call, but with the opposite result, because the kart has
    // touched the surface in between. The order of these four calls therefore matters.
    EXPECT_TRUE(isInWater(-40, Terrain::Water, false));
    EXPECT_FALSE(isInWater(-40, Terrain::Track, false));
}
}  // namespace
