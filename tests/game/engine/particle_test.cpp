/*
 * Checks the particle system from birth to death: lifetimes, moving axes, oscillators, icon
 * frames, lines and callbacks. A test describes a particle as a list of entries, lets `birth` make
 * it from the pools and then calls Particle_UpdateAll for each step. The fixture lays two small
 * pools over static console memory and clears the game state around each test. Time for the
 * oscillators comes from the game's vsync count, which the tests set by hand.
 */
#include "core/ids/game_mode.h"
#include "game/engine/fixed_math.h"
#include "game/engine/formats/icon_format.h"
#include "game/engine/game_globals.h"
#include "game/engine/particle.h"
#include "tests/support/console_static.h"

#include <gtest/gtest.h>
#include <initializer_list>
#include <vector>

namespace {
using namespace ParticleAxes;

class Particles : public testing::Test {
protected:
    // There are fewer oscillators than particles, so a test can use up the oscillators while
    // particles are still to be had.
    static constexpr u32 Room = 8, Oscillators = 4;

    void SetUp() override {
        fps60Mode = 0;
        Game() = {};
        Pool_SetupAt(Pool_Of(PoolId::Particle), Room, sizeof(Particle), particleBlock);
        Pool_SetupAt(Pool_Of(PoolId::Oscillator), Oscillators, sizeof(Oscillator), oscillatorBlock);
    }
    void TearDown() override {
        fps60Mode = 0;
        Game() = {};
    }

    static Particle* birth(std::initializer_list<ParticleEmitterEntry> entries, IconGroup* owner = nullptr) {
        std::vector<ParticleEmitterEntry> description(entries);
        // An empty entry ends the list, so the tests name only the real ones.
        description.push_back({});
        return Particle_Birth(owner, description.data());
    }
    // The setup entry uses the number fields for other things: the callback goes into the value,
    // the particle's flags into the velocity, the lifetime into the acceleration and the list
    // number into the value's spread.
    static ParticleEmitterEntry setup(i16 lifetime, u16 flags = 0, i32 list = 0, Fn<void(Particle*)> update = nullptr) {
        return {.flags = 1,
                .axis = ParticleAxes::Setup,
                .baseValue = i32(update.raw),
                .baseVelocity = i16(flags),
                .baseAcceleration = lifetime,
                .valueSpread = list,
                .velocitySpread = 0,
                .accelerationSpread = 0,
                .oscillator = {}};
    }
    // Runs inside Particle_UpdateAll, so the new particle joins a list that is being walked.
    static void dieWithHeir(Particle* particle) {
        particle->flags |= ParticleFlag::DieNow;
        birth({setup(50)});
    }
    // The spreads are 0, so nothing is random and the tests can expect exact values.
    static ParticleEmitterEntry axis(u16 number, i32 value, i16 velocity = 0, i16 acceleration = 0) {
        return {.flags = 7,
                .axis = number,
                .baseValue = value,
                .baseVelocity = velocity,
                .baseAcceleration = acceleration,
                .valueSpread = 0,
                .velocitySpread = 0,
                .accelerationSpread = 0,
                .oscillator = {}};
    }
    static ParticleEmitterEntry oscillator(u16 number, OscillatorSettings settings) {
        ParticleEmitterEntry entry = axis(number, 0);
        // Replaces the flags from `axis`, so that this entry brings only the oscillator and leaves
        // the axis values to other entries.
        entry.flags = 0x40;
        entry.oscillator = settings;
        return entry;
    }

    static inline auto& particleBlock = Console_Static<u8[Room * sizeof(Particle)]>();
    static inline auto& oscillatorBlock = Console_Static<u8[Oscillators * sizeof(Oscillator)]>();
};
}  // namespace

TEST_F(Particles, LiveAsLongAsTheyWereGivenAndReturnEverything) {
    birth({setup(0), axis(X, 0)});
    birth({setup(1, 0, 1), axis(X, 0),
           oscillator(X, {.flags = 0, .lastOutput = 0, .frequency = 0, .phase = 0, .amplitude = 0, .offset = 0, .minimum = 0, .maximum = 0})});
    EXPECT_EQ(Game().particleCount, 2);
    EXPECT_EQ(Pool_Of(PoolId::Oscillator).freeList.count, i32(Oscillators) - 1);
    Game().gameMode = ids::GameMode::Freeze;
    // While the game is frozen no lifetime runs down, not even the one that is already 0.
    Particle_UpdateAll();
    EXPECT_EQ(Game().particleCount, 2);
    Game().gameMode = 0;
    // A particle lives through as many updates as its lifetime says and dies in the next one: 0
    // dies here, and 1 dies in the update after it.
    Particle_UpdateAll();
    EXPECT_EQ(Game().particleCount, 1);
    EXPECT_FALSE(Game().particleLists[0]);
    Particle_UpdateAll();
    EXPECT_EQ(Game().particleCount, 0);
    EXPECT_FALSE(Game().particleLists[1]);
    EXPECT_EQ(Pool_Of(PoolId::Particle).freeList.count, i32(Room));
    EXPECT_EQ(Pool_Of(PoolId::Oscillator).freeList.count, i32(Oscillators));
}

TEST_F(Particles, EmptyPoolsMakeNoneOrOnesThatDoNotSwing) {
    const ParticleEmitterEntry swing =
        oscillator(X, {.flags = 4, .lastOutput = 0, .frequency = 1, .phase = 0, .amplitude = 4096, .offset = 0, .minimum = -999, .maximum = 999});
    for (u32 i = 0; i < Room; ++i) {
        const Particle* particle = birth({setup(9), axis(X, 5), swing});
        ASSERT_TRUE(particle);
        // The first four particles take all oscillators. The other four are still born, with their
        // axis but without a swing.
        EXPECT_EQ(particle->oscillatorMask, i < Oscillators ? 1 : 0);
        EXPECT_EQ(particle->axisMask, 1);
    }
    EXPECT_EQ(birth({setup(9)}), nullptr);
    EXPECT_EQ(Game().particleCount, i32(Room));
}

TEST_F(Particles, AxesMoveAndSwing) {
    // A triangle wave: -4096 at the start of a cycle, 4096 in its middle.
    const Particle* particle =
        birth({setup(99), axis(X, 100, 10, 1), axis(1, 0),
               oscillator(1, {.flags = 3, .lastOutput = 0, .frequency = 8, .phase = 0, .amplitude = 4096, .offset = 0, .minimum = -4096, .maximum = 4096})});
    Particle_UpdateAll();
    EXPECT_EQ(particle->axis[X].value, 110);
    // The value takes the old velocity before the velocity grows: 100 + 10 = 110, then 110 + 11 =
    // 121.
    EXPECT_EQ(particle->axis[X].velocity, 11);
    EXPECT_EQ(particle->axis[1].value, -4096);
    Game().vsyncCountRunning = 8192;
    Particle_UpdateAll();
    EXPECT_EQ(particle->axis[X].value, 121);
    // The swing replaces its last output instead of adding to it; otherwise -4096 + 4096 would
    // leave 0 here.
    EXPECT_EQ(particle->axis[1].value, 4096);
}

TEST_F(Particles, WaveformsKeepTheirShape) {
    // Times are picked where the wave's output is known. Waveform 2, for example, climbs evenly:
    // 0x1FFF steps give 8191 - 4096 = 4095, just below the top. The last case gives 1731 - 4096 =
    // -2365.
    const struct {
        u16 waveform;
        i32 time, output;
    } cases[] = {{0, 1024 << 5, 4096},   {0, 3072 << 5, -4096}, {1, 0, -4096},      {1, 3072 << 6, 4096},       {2, 0, -4096},
                 {2, 0x1FFF << 4, 4095}, {4, 0, -4096},         {4, 0x10000, 4096}, {6, 0, (13849 >> 3) - 4096}};
    for (const auto& c : cases) {
        Game().vsyncCountRunning = c.time;
        const Particle* particle = birth(
            {setup(1),
             oscillator(
                 X, {.flags = c.waveform, .lastOutput = 0, .frequency = 1, .phase = 0, .amplitude = 4096, .offset = 0, .minimum = -4096, .maximum = 4096})});
        Particle_UpdateAll();
        EXPECT_EQ(particle->axis[X].value, c.output) << c.waveform << " at " << c.time;
        // A lifetime of 1 ends with this second update, which gives the oscillator back. Without
        // it the four oscillators would not last for nine cases.
        Particle_UpdateAll();
    }
}

TEST_F(Particles, FrameWrapsBouncesOrStops) {
    static IconGroup& smoke = Console_Static<IconGroup>();
    // Frames have 8 bits of fraction, so four icons span 0 to 0x3FF. From 0x390 a step of 0x80
    // leads to 0x410: that stops at 0x3FF, wraps to 0x10, or bounces to 0x390 - 0x80 = 0x310 with
    // the velocity reversed.
    smoke.count = 4;
    const struct {
        u16 flags;
        i32 start, frame;
        i16 velocity;
    } cases[] = {{0, 0x390, 0x3FF, 0x80},
                 {ParticleFlag::FrameWraps, 0x390, 0x10, 0x80},
                 {ParticleFlag::FrameBounces, 0x390, 0x310, -0x80},
                 {0, -0x90, 0, 0x80},
                 {ParticleFlag::FrameWraps, -0x90, 0x3F0, 0x80}};
    for (const auto& c : cases) {
        // These particles outlive the loop, and the five of them fit into the pool's eight places.
        const Particle* particle = birth({setup(0x7FFF, c.flags), axis(Frame, c.start, 0x80)}, &smoke);
        Particle_UpdateAll();
        EXPECT_EQ(particle->axis[Frame].value, c.frame) << c.flags << " from " << c.start;
        EXPECT_EQ(particle->axis[Frame].velocity, c.velocity);
    }
}

TEST_F(Particles, DieSmallOrFaded) {
    birth({setup(99, ParticleFlag::DieWhenSmall), axis(SizeA, 15, -10)});
    birth({setup(99, ParticleFlag::DieWhenFaded), axis(Red, 0x810, -0x10), axis(Green, -5000)});
    // After this update the size is 5 and red is 0x800, which is still enough. The next one brings
    // them to -5 and 0x7F0, and both particles die. The green of -5000 does not keep the second
    // one alive.
    Particle_UpdateAll();
    EXPECT_EQ(Game().particleCount, 2);
    Particle_UpdateAll();
    EXPECT_EQ(Game().particleCount, 0);
}

TEST_F(Particles, LinesDragTheirTail) {
    Particle* line =
        birth({setup(99, ParticleFlag::Line | ParticleFlag::Translucent), axis(0, 1, 10), axis(1, 2, 10), axis(2, 3, 10), axis(Red, 0x8000), axis(9, 0x1FFFF)});
    // Red 0x8000 becomes 0x80, and green, which no entry sets, comes out the same. Axis 9 exceeds
    // its range and is cut to 0xFF. The top byte is the GPU's command for a shaded, translucent
    // line.
    EXPECT_EQ(Particle_LineColours(*line).head, 0x52FF8080u);
    EXPECT_EQ(Particle_LineColours(*line).tail, 0x52FF8080u);
    Particle_LineColours(*line).head = 0x123456;
    Particle_UpdateAll();
    EXPECT_EQ(Particle_LineColours(*line).tail, 0x123456u);
    EXPECT_EQ(line->axis[0].value, 11);
    // The tail takes the place the head had before the update: axis 0 goes to 3, axis 1 to 6 and
    // axis 2 to 4.
    EXPECT_EQ(line->axis[3].value, 1);
    EXPECT_EQ(line->axis[6].value, 2);
    EXPECT_EQ(line->axis[4].value, 3);
}

// The callback ends its own particle, and adds a new one to the list that is being updated.
TEST_F(Particles, CallbackMayMakeMore) {
    birth({setup(50)});
    birth({setup(0x7FFF, 0, 0, callback<dieWithHeir>)});
    Particle_UpdateAll();
    // The first particle, the one that has just been marked and its heir. The marked one goes in
    // the next update without running its callback again, or there would be another heir.
    EXPECT_EQ(Game().particleCount, 3);
    Particle_UpdateAll();
    EXPECT_EQ(Game().particleCount, 2);
}

TEST_F(Particles, HalfAsManyBirthsAt60Fps) {
    fps60Mode = 1;
    int born = 0;
    for (Game().frameCount = 0; Game().frameCount < 8; ++Game().frameCount) born += birth({setup(50)}) != nullptr;
    // At 60 fps only every second frame lets particles be born, so 8 frames give 4.
    EXPECT_EQ(born, 4);
    Game().frameCount = 2;
    // Births go through as long as this object is in scope.
    const ParticlesOfThisFrame always;
    EXPECT_TRUE(birth({setup(50)}));
}
