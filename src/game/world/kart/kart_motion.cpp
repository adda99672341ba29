#include "game/world/kart/kart_motion.h"
#include "core/ids/game_mode.h"
#include "core/ids/geometry.h"
#include "core/ids/kart.h"
#include "game/asks/traps.h"
#include "game/engine/game_globals.h"
#include "game/engine/game_mode.h"
#include "game/engine/rumble.h"
#include "game/engine/surface.h"
#include "game/world/hazards/level_zones.h"
#include <cstdlib>

namespace {
using namespace ids;

constexpr i32 One = 4096;
constexpr i32 FastClassCap = 30720, SpeedCap = 25600;
constexpr i32 WaterDepth = -4096;  // in 256ths of a world unit; down to this height, water slows the fall of a kart
constexpr i32 FastestFall = -20480;
constexpr i32 GroundPress = 900;  // speed that keeps a kart on the ground over crests
constexpr i32 ReversalCooldown = 640;

i32 rounded(i64 sum) { return i32((sum + One / 2) >> 12); }
i32 towardZero(i32 value, i32 step) { return Math_StepToward(0, value, std::max(step, 0)); }

void floatOnWater(const Driver& d, LVec3& velocity) {
    const bool afloat = &Kart_Ground(d) == &Surface_For(Terrain::Water) && Game().level && !(Game().level->flags & LevelFlag::Water);
    if (afloat && d.position.y > WaterDepth) velocity.y = std::max(velocity.y, WaterDepth - d.position.y);
}

// [0]: friction against sideways movement, [1]: against forward movement.
const i16* frictionOf(const Driver& d, i32 forward) {
    if (d.kartState == KartState::Drifting || (d.kartFlags & (KartFlag::Sliding | KartFlag::OnWall))) return d.stats.slideFriction;
    if (d.steerInput == 0) return d.stats.restFriction;
    return std::abs(forward) > d.stats.frictionLimit ? d.stats.fastSteerFriction : d.stats.steerFriction;
}

// The tyres skid while gas or brake work against the kart's movement, and when a boost runs out while the kart moves sideways.
void skid(Driver& d, const LVec3& part) {
    if ((d.speedTarget < 0 && part.z > 0) || (d.speedTarget > 0 && part.z < 0)) d.kartFlags |= KartFlag::SkidRear;
    if (d.reserves >= 0 || !part.x) return;
    d.kartFlags |= KartFlag::SkidBoth;
    Pad_SetRumbleB(d, 4, 127);
    Pad_SetRumbleA(d, 4, 0);
}

void rub(const Driver& d, LVec3& part) {
    const SurfaceRecord& ground = Kart_Ground(d);
    const i16* const friction = frictionOf(d, part.z);
    const i32 hold = Kart_TyreHold(d);
    i32 side = friction[0] * ground.grip / 256 * hold / FullHold;
    if (d.reserves) side += side * d.stats.boostFactor / 256;
    if (ground.flags & TerrainFlag::SlowDown) side = std::max(side, std::abs(part.x) / 8);
    part.x = towardZero(part.x, Kart_PerFrame(side));
    const bool rolls = d.speedTarget == 0 || d.kartState == KartState::Spinning || d.kartState == KartState::Blasted;
    if (rolls) part.z = towardZero(part.z, Kart_PerFrame(friction[1] * ground.drag / 256 * hold / FullHold));
}

// Adds `pull` to a speed, but doesn't push the speed over `most` or under `least`.
i32 pulled(i32 part, i32 pull, i32 least, i32 most) {
    return pull > 0 ? std::max(part, std::min(part + pull, most)) : std::min(part, std::max(part + pull, least));
}

// Usually karts gain speed downhill, up to a limit, and only fast karts lose speed uphill.
void pullDownSlope(const Driver& d, LVec3& part, i32 gravity) {
    const KartStats& s = d.stats;
    if (std::abs(part.z) <= KartSlow || d.kartState == KartState::Drifting || (d.kartFlags & KartFlag::Sliding)) return;
    const auto along = [&](int axis) { return -Kart_PerFrame(i32(i64(gravity) * d.bodyMatrix.m[1][axis] / One)); };
    part.z = pulled(part.z, along(2), std::min<i32>(part.z, s.bandBase - s.bandWidth / 2), s.bandBase + s.bandWidth);
    part.x = pulled(part.x, along(0), -s.sideLimit, s.sideLimit);
}

// Counts quick changes between forward and backward. Nothing reads the count.
void noteDirection(Driver& d, i32 forward) {
    d.reversalCooldown = i16(std::max(d.reversalCooldown - Game().frameTicks, 0));
    const i8 direction = forward < 0 ? -1 : 1;
    if (std::abs(forward) <= 1 || direction == d.driveDirection) return;
    d.reversals = d.reversalCooldown ? u8(d.reversals + 1) : u8(0);
    d.reversalCooldown = ReversalCooldown;
    d.driveDirection = direction;
}

i32 speedCap(const Driver& d) {
    if (ApTrap_Bends(d, Trap::LimpMode)) return std::max(d.stats.speedHigh / 2, 1);
    return Game_IsPlainRaceMode() ? FastClassCap : SpeedCap;
}

i32 gravityOn(const Driver& d) {
    if (const LevelHeader* const level = Game().level; level && !level->mesh) return 0;  // in a menu without ground, karts float at their places
    // in 256ths; OnSuperPad: lets karts fly far from a super turbo pad
    constexpr i32 Usual = 256, Low = 74, OnSuperPad = 105;
    const i32 own = d.collisionResult & TerrainFlag::SuperTurbo ? d.stats.gravity * OnSuperPad / Usual : d.stats.gravity;
    return Kart_ZoneForceScale(d, own) * (ApTrap_Bends(d, Trap::LowGravity) ? Low : Usual) / Usual;
}
}  // namespace

const SurfaceRecord& Kart_Ground(const Driver& d) { return d.terrain ? *d.terrain : Surface_For(Terrain::Track); }

i32 Kart_TyreHold(const Driver& d) {
    constexpr i32 Icy = 40;
    return ApTrap_Bends(d, Trap::IcyRoad) ? Icy : FullHold;
}

i32 Kart_PerFrame(i32 value) { return Fps60_ScaleProduct(value, Game().frameTicks); }

LVec3 Body_FromWorld(const Matrix& body, const LVec3& v) {
    const auto& m = body.m;
    const auto along = [&](int axis) { return rounded(i64(m[0][axis]) * v.x + i64(m[1][axis]) * v.y + i64(m[2][axis]) * v.z); };
    return {along(0), along(1), along(2)};
}
LVec3 Body_ToWorld(const Matrix& body, const LVec3& v) {
    const auto row = [&v](const i16(&r)[3]) { return rounded(i64(r[0]) * v.x + i64(r[1]) * v.y + i64(r[2]) * v.z); };
    return {row(body.m[0]), row(body.m[1]), row(body.m[2])};
}

// The sine table rounds, so the result's length is corrected to `speed`.
LVec3 Kart_SpeedAnglesToVelocity(i32 speed, i32 yaw, i32 pitch) {
    const SinCos turn = Math_SinCos(yaw), climb = Math_SinCos(pitch);
    const LVec3 way{turn.sine * climb.cosine, climb.sine * One, turn.cosine * climb.cosine};
    const i64 length = Math_LengthFixed(way.x, way.y, way.z);
    const auto part = [speed, length](i32 w) {
        const i64 product = i64(w) * speed;
        return i32((product + (product < 0 ? -length : length) / 2) / length);
    };
    return {part(way.x), part(way.y), part(way.z)};
}

void Kart_VelocityToSpeedAngles(Driver& d) {
    const LVec3& v = d.velocity;
    const i32 level = Math_LengthFixed(v.x, 0, v.z);
    d.speed = i16(std::min(Math_LengthFixed(v.x, v.y, v.z), 0x7FFF));
    if (level) d.moveYaw = i16(Math_Atan2(v.x, v.z) & (One - 1));
    d.movePitch = i16(Math_Atan2(v.y, level));
    const LVec3 part = Body_FromWorld(d.bodyMatrix, v);
    d.forwardSpeed = i16(Math_Clamp(part.z, -0x7FFF, 0x7FFF));
    d.sideSpeed = i16(Math_Clamp(part.x, -0x7FFF, 0x7FFF));
}

void Kart_ApplyDriveForces(Driver& d, LVec3& velocity) {
    const i32 gravity = gravityOn(d);
    LVec3 part = Body_FromWorld(d.bodyMatrix, velocity);
    if (!(d.kartFlags & KartFlag::OnGround)) {
        velocity.y = std::max(velocity.y - Kart_PerFrame(gravity), FastestFall);
        return;
    }
    pullDownSlope(d, part, gravity);
    skid(d, part);
    rub(d, part);
    part.x = Math_Clamp(part.x, -d.stats.sideLimit, d.stats.sideLimit);
    part.y = std::max(part.y, -i32(d.stats.upLimit));
    d.speed = i16(std::min(Math_LengthFixed(part.x, part.y, part.z), 0x7FFF));  // contacts with the ground later restore this speed
    part.y -= GroundPress;
    noteDirection(d, part.z);
    velocity = Body_ToWorld(d.bodyMatrix, part);
    Math_LimitVelocity(velocity, Math_LengthFixed(part.x, part.y, part.z));
}

void Kart_Move(Thread*, Driver* driver) {
    Driver& d = *driver;
    const i32 cap = speedCap(d);
    LVec3 velocity = Kart_SpeedAnglesToVelocity(Math_Clamp(d.speed, -cap, cap), d.moveYaw, d.movePitch);
    floatOnWater(d, velocity);
    const LVec3 before = velocity;
    Kart_ApplyDriveForces(d, velocity);

    const i32 ticks = Game().frameTicks;
    d.drawDelta = {};
    if (ticks > 0 && ticks < 32) {  // true above 30 frames a second; nothing reads drawDelta
        const auto ahead = [ticks](i32 from, i32 to) { return (to - from) * (32 - ticks) / (2 * ticks); };
        d.drawDelta = {ahead(before.x, velocity.x), ahead(before.y, velocity.y), ahead(before.z, velocity.z)};
    }
    d.collisionFlags = d.collisionResult = 0;
    d.kartFlags &= ~KartFlag::OnWall;
    d.previousPosition = d.position;
    d.previousNormal = d.groundNormal;
    d.velocity = velocity;
}
