/*
 * Holds the numbers that driving is computed with, and two lookups. KartStatTable gives fields of
 * Driver::stats their values for each engine class, and KartSetupTable names the few that players
 * may change, by the same places in Driver. Kart_TurboSpeed turns the strength of a boost into
 * speed. Surface_For returns the properties of the ground, from rows that are variations of a
 * plain road.
 */
#include "game/world/kart/kart_constants.h"
#include "core/ids/character.h"
#include "core/ids/geometry.h"
#include "core/ids/sound.h"
#include "game/engine/surface.h"
#include "game/world/kart/kart_particles.h"
#include <iterator>

using namespace ids;

// ROW: values for balanced, acceleration, speed and turning karts. SAME: one value for all classes.
#define ROW(field, ...)                                                                                                                                        \
    {                                                                                                                                                          \
#field, i32(offsetof(Driver, stats.field)), i32(sizeof(Driver::stats.field)), { __VA_ARGS__ }                                                          \
    }
// The value is repeated for each class, so that readers of the table can use the class as index
// without a special case.
#define SAME(field, value) ROW(field, value, value, value, value)
// A row holds the offset and size of its field instead of a pointer, so it can serve any kart and
// fields of any width. A value has to fit into its field. One row too many doesn't compile, but
// one too few leaves a last row of zeros with a null name.
const KartStatRow KartStatTable[KartStatCount] = {
    SAME(gravity, 900),
    SAME(jump, 4608),
    ROW(mass, 4096, 3584, 4608, 3328),
    SAME(drag, 120),
    SAME(bandBase, 13312),
    SAME(bandWidth, 4096),
    SAME(sideLimit, 20480),
    SAME(upLimit, 20480),
    SAME(frictionLimit, 768),
    ROW(acceleration, 480, 544, 448, 512),
    SAME(turboAcceleration, 900),
    ROW(speedLow, 13140, 13520, 13900, 12950),
    ROW(speedHigh, 14640, 15020, 15400, 14450),
    SAME(turnDrag, 1024),
    SAME(turnDragLimit, 48),
    SAME(boostFactor, 256),
    SAME(leanCap, 170),
    SAME(speedPenalty, 3072),
    ROW(turn, 28, 26, 24, 30),
    SAME(slideReturnCap, 32),
    SAME(turnBase, 1024),
    SAME(turnMax, 128),
    SAME(turnStraight, 24),
    SAME(turnLimitLow, 24),
    SAME(turnLimitHigh, 112),
    SAME(driftAngle, 330),
    ROW(driftSteer, 5000, 4500, 4000, 5500),
    ROW(driftCounterSteer, 5600, 5600, 5400, 6000),
    SAME(driftTurnMin, 2048),
    ROW(driftTurnMax, 14080, 14336, 13568, 15360),
    SAME(driftTurnUp, 1536),
    SAME(driftTurnDown, 1024),
    SAME(driftReturn, 24),
    SAME(driftSpringMin, 9),
    SAME(driftSpringMax, 50),
    SAME(driftBoost, 960),
    SAME(driftCamera, 8),
    SAME(driftTime, 60),
    SAME(slideFriction[0], 320),
    SAME(slideFriction[1], 60),
    SAME(steerFriction[0], 1024),
    SAME(steerFriction[1], 120),
    SAME(fastSteerFriction[0], 640),
    SAME(fastSteerFriction[1], 120),
    SAME(restFriction[0], 1280),
    SAME(restFriction[1], 120),
    SAME(slideChargeMax, 40),
    SAME(slideSweetSpot, 14),
    SAME(approachLimit[0], 16),
    SAME(approachLimit[1], 24),
    SAME(approachLimit[2], 32),
    ROW(approachRate, 14, 10, 5, 18),
    SAME(approachThreshold, 512),
    SAME(spare476[0], 0),
    SAME(spare476[1], 0),
    SAME(spare476[2], 0),
    SAME(spare476[3], 0),
    SAME(slopeAllowance, 2048),
    SAME(spare480[0], 0),
    SAME(spare480[1], 0),
    SAME(spare480[2], 0),
    SAME(spare480[3], 0),
    SAME(spare480[4], 0),
    SAME(spare480[5], 0),
    SAME(spare480[6], 0),
};
#undef SAME
#undef ROW
// The offsets in the tables follow the layout of Driver by themselves. This check stops the build
// when a change to Driver moves one of these two fields.
static_assert(offsetof(Driver, stats.acceleration) == 1064 && offsetof(Driver, stats.turn) == 1082);

// The values of the classes needn't be multiples of the step: the top speed 13140 lies between 102
// * 128 = 13056 and 103 * 128 = 13184. Both top speeds belong to one chain.
const KartSetupRow KartSetupTable[KartSetupCount] = {
    {"acceleration", offsetof(Driver, stats.acceleration), 32, 32, 32767, i32(CapabilityChain::Acceleration)},
    {"top speed", offsetof(Driver, stats.speedLow), 128, 128, 25600, i32(CapabilityChain::TopSpeed)},
    {"top speed with fruit", offsetof(Driver, stats.speedHigh), 128, 128, 25600, i32(CapabilityChain::TopSpeed)},
    {"turning", offsetof(Driver, stats.turn), 1, 1, 60, i32(CapabilityChain::Turning)},
};

// Takes the first row whose fireLevel is reached, so the rows must run from the highest to the
// lowest. 300 misses 2048 and 384, reaches 256 and gives 3072.
i32 Kart_TurboSpeed(i32 fireLevel) {
    static constexpr TurboLevel Levels[] = {{2048, 7168}, {384, 3328}, {256, 3072}, {128, 2432}, {32, 2048}, {0, 1792}};
    for (const TurboLevel& level : Levels)
        if (fireLevel >= level.fireLevel) return level.speed;
    // Only a negative fireLevel gets here, since the last row accepts everything from 0 up.
    return 0;
}

namespace {
// The other rows copy this one and change what differs. So a new value here reaches them too,
// unless they set the field themselves.
constexpr SurfaceRecord road(u32 flags = 0) {
    return {.flags = flags,
            .speed = 256,
            .acceleration = 256,
            .drag = 256,
            .engineFactor = 256,
            .grip = 256,
            .turnFactor = 256,
            .slideFactor = 256,
            .slope = 0,
            .engineSound = -1,
            .skidSound = Sound::TyreSkid,
            .rumble = {0, 0},
            .skidColour = 0x20,
            .dust = nullptr,
            .oddDust = nullptr};
}
// `speed` sets engineFactor as well, so both fall together: 160 is 62.5 % of the road's 256.
constexpr SurfaceRecord soft(i16 speed, i16 grip, u8 rumble) {
    SurfaceRecord row = road();
    row.speed = row.engineFactor = speed;
    row.acceleration = 200;
    row.drag = 320;
    row.grip = grip;
    row.engineSound = Sound::SoftGround;
    row.rumble[0] = rumble;
    row.skidColour = 0x40;
    row.dust = KartParticles::Dust;
    row.oddDust = KartParticles::Clods;
    return row;
}
// Of the driving factors only the grip drops, from 256 to 96; speed, acceleration and drag stay
// those of the road.
constexpr SurfaceRecord ice() {
    SurfaceRecord row = road(TerrainFlag::Slippery | TerrainFlag::NoLean);
    row.grip = 96;
    row.skidColour = 0x60;
    return row;
}
// The Splash flag is what splash in kart_body.cpp tests to keep a kart in the water. Grip and
// acceleration stay those of the road, unlike on soft ground.
constexpr SurfaceRecord water(u32 flags) {
    SurfaceRecord row = road(flags | TerrainFlag::Splash | TerrainFlag::NoLean);
    row.speed = row.engineFactor = 192;
    row.drag = 320;
    row.engineSound = Sound::ShallowWater;
    row.dust = row.oddDust = KartParticles::Spray;
    return row;
}

// The terrain number is the index, so the rows must follow the order of the numbers in Terrain;
// the compiler doesn't check the names beside them. A row left out would shift those after it and
// leave zeros at the end, thus a ground with speed and grip 0.
const SurfaceRecord Surfaces[TerrainCount] = {
    road(),                        // Terrain::Track
    soft(160, 224, 24),            // Terrain::SoftGround1
    soft(144, 208, 32),            // Terrain::SoftGround2
    road(TerrainFlag::Skid),       // Terrain::Gravel
    road(),                        // Terrain::Void4
    ice(),                         // Terrain::Ice
    road(),                        // Terrain::Marker6
    soft(208, 240, 16),            // Terrain::PackedEarth
    road(),                        // Terrain::Marker8
    soft(160, 224, 24),            // Terrain::Marker9
    road(TerrainFlag::Echo),       // Terrain::Tunnel
    road(TerrainFlag::Echo),       // Terrain::Pipe
    soft(176, 192, 20),            // Terrain::Snow
    water(TerrainFlag::SlowDown),  // Terrain::DeepWater
    water(0),                      // Terrain::Water
    road(),                        // Terrain::Kind15
    road(TerrainFlag::Skid),       // Terrain::Kind16
    soft(112, 192, 40),            // Terrain::Mud
    road(TerrainFlag::Slippery),   // Terrain::Kind18
    soft(160, 224, 24),            // Terrain::Shortcut19
    soft(160, 224, 24),            // Terrain::Shortcut20
};
}  // namespace

// The cast turns negative numbers into very large ones, so one comparison catches both ends: -1
// becomes 4294967295 and gets the plain track.
const SurfaceRecord& Surface_For(i32 terrain) { return Surfaces[u32(terrain) < std::size(Surfaces) ? terrain : Terrain::Track]; }
