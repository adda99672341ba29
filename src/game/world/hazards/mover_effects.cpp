/*
 * Starts and advances the reactions of movers to touches, and shoves karts aside or carries them
 * round. A touch fills the slot of the mover's index in the shared MoverTables, and while that
 * slot has a kind, further touches don't change it. Mover_StepMotion clears the kind when a
 * reaction is over, which frees the slot. Mover_Fall doesn't clear it, so a mover that flew off
 * stays gone.
 */
#include "game/world/hazards/mover_effects.h"
#include "core/ids/kart.h"
#include "core/ids/sound.h"
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/race_time.h"
#include "game/engine/sound/sound.h"
#include "game/world/kart/kart_move.h"
#include <cmath>
#include <cstdlib>

namespace {
using namespace ids;
namespace Kind = MoverEffectKind;

constexpr i32 HoldFrames = 30;

void aim(MoverEffect& effect, i32 yaw, float force, float lift) {
    effect.force = force;
    effect.velocity[0] = float(Math_Sin(yaw)) / 4096 * force / 256;
    effect.velocity[1] = lift;
    effect.velocity[2] = float(Math_Cos(yaw)) / 4096 * force / 256;
}
// Left or right by chance, but the same side in every replay.
float sideOf(i32 index) {
    u32 h = u32(index) * 0x9E3779B9u ^ Game().rngState[0] * 0x85EBCA6Bu ^ 0xC2B2AE35u;
    h = (h ^ h >> 15) * 0x2C1B3C6Du;
    return h & 1u << 23 ? 1024.f : -1024.f;
}
}  // namespace

void Mover_MoveKart(Driver& kart, i32 x, i32 z) {
    if (!(kart.kartFlags & KartFlag::ComputerDriven)) return Kart_AddPushDistance(kart, x, 0, z);
    kart.pushOffset.x += x;
    kart.pushOffset.z += z;
    kart.robotFlags |= RobotFlag::Pushed;
}

MoverTables* Mover_Tables() { return Globals().moverTables.as<MoverTables>(); }

void Mover_StartEffect(const Mover& mover, const Instance& instance, i32 kind, Driver& driver) {
    MoverTables* const tables = Mover_Tables();
    if (!tables || u32(mover.index) >= MoverCount || kind <= Kind::None || kind == Kind::Nothing || kind >= Kind::Push) return;
    MoverEffect& effect = tables->effects[mover.index];
    if (effect.kind) return;
    effect = {};
    effect.kind = kind;
    // Once stays inactive, so nothing advances it or clears its kind, and the test above then
    // turns away later touches.
    effect.active = kind != Kind::Once;
    effect.start = driver.position;
    const LVec3& at = instance.matrix.t;
    effect.place[0] = float(at.x), effect.place[1] = float(at.y), effect.place[2] = float(at.z);
    const i32 away = Math_Atan2(at.x - (driver.position.x >> 8), at.z - (driver.position.z >> 8));
    switch (kind) {
    case Kind::Spin: effect.speed = driver.sideSpeed < 0 ? -7000 : 7000; break;
    case Kind::Swing:
    // For a swing, duration isn't a time but the width: Mover_StepMotion takes 8 * 32 = 256 angle
    // units, 22.5 degrees, as the widest swing.
    case Kind::ReportedSwing: effect.duration = 8; break;
    case Kind::ShortRest: effect.duration = 3; break;
    case Kind::Launch: {
        // With a heading of 100 and the mover at yaw 500, turn is 400 and the mover leaves at yaw
        // 300.
        const i32 turn = Angle_Signed(away - driver.headingYaw);
        effect.duration = 7;
        aim(effect, driver.headingYaw + turn / 2, 900, 4);
        break;
    }
    case Kind::LaunchAhead: aim(effect, driver.headingYaw, 1024, 2); break;
    case Kind::LaunchAlong:
    case Kind::LaunchAlong2: aim(effect, driver.moveYaw, std::abs(float(driver.speed)), 2); break;
    case Kind::LongRest: effect.duration = 10; break;
    default: break;
    }
    const bool masked = (driver.kartFlags & KartFlag::MaskOn) && !(driver.kartFlags & KartFlag::ComputerDriven);
    if (masked) Sound_PlayEffectEcho(Sound::ArmadilloHit, SoundPlain, driver.kartFlags & KartFlag::Echo);
}

bool Mover_StartPush(i32 index, i32 value, const Driver& kart, u32 flags) {
    MoverTables* const tables = Mover_Tables();
    if (!tables || u32(index) >= MoverCount) return false;
    // Without these flags the touch only makes the mover wait. Another touch sets the full hold
    // again, and the movers' update counts it down.
    if (!(flags & 7)) {
        tables->records[index].hold = frames(HoldFrames);
        return false;
    }
    MoverEffect& effect = tables->effects[index];
    if (effect.kind || effect.active) return false;
    effect = {};
    effect.kind = Kind::Push;
    effect.value = value;
    effect.active = 1;
    effect.start = kart.position;
    effect.force = 4;
    effect.side = sideOf(index);
    return true;
}

int Mover_StepMotion(MoverEffect& motion, float& angle) {
    constexpr float Calm = 1000, Damping = 0.9765625f, FullTurn = 4096;
    constexpr i32 SwingSteps = 120, SwingAngle = 196;
    int result = 0;
    if (motion.kind == Kind::Spin) {
        // From 7000, the speed is down to about 1100 when the turn is complete after about 78
        // steps, or 1.3 seconds. The lower limit keeps a slower spin from dying away before it
        // gets round.
        if (std::abs(motion.speed) > Calm) motion.speed *= Damping;
        motion.angle += motion.speed / 60;
        if (std::abs(motion.angle) >= FullTurn) motion.kind = motion.active = 0, motion.angle = 0;
    } else if (motion.kind == Kind::Swing || motion.kind == Kind::ReportedSwing) {
        // The swing narrows evenly over its 120 steps, so the angle is already close to 0 when it
        // is reset. At step 5 the sine is near its peak, and a duration of 8 gives about 245 of
        // the 256 units.
        const float left = float(SwingSteps - motion.steps) / SwingSteps;
        motion.angle = float(Math_Sin(motion.steps * SwingAngle)) / 4096 * float(motion.duration * 32) * left;
        if (++motion.steps >= SwingSteps) {
            result = motion.kind == Kind::ReportedSwing;
            motion.kind = motion.active = 0, motion.angle = 0;
        }
    } else if (--motion.duration <= 0) {
        motion.kind = motion.active = 0;
    }
    angle = motion.angle;
    return result;
}

bool Mover_Fall(MoverEffect& effect, i32 ticks) {
    constexpr float Gravity = 0.25f, Lowest = -150, TicksPerStep = TicksPerSecond / 60.f;
    if (effect.place[1] < Lowest) return false;
    const float steps = float(ticks) / TicksPerStep;
    // The speed changes before the place does, so a lift of 4 raises the mover by 3.75 + 3.5 + ...
    // = 30 units in 16 steps, and a lift of 2 by 7 units in 8.
    effect.velocity[1] -= Gravity * steps;
    for (int i = 0; i < 3; ++i) effect.place[i] += effect.velocity[i] * steps;
    effect.angle += effect.force / 32 * steps;
    return effect.place[1] >= Lowest;
}

void Mover_PushKartOut(Driver& kart, const i32 axes[9], const i32 penetration[3], const i32 extent[3]) {
    constexpr i32 MostUpright = 2047;  // sine of 30 degrees, x 4096; a steeper axis can't push a kart aside
    i32 best = 0;
    int winner = -1;
    for (int i = 0; i < 3; ++i) {
        if (std::abs(axes[i + 3]) > MostUpright) continue;
        // The way to the face on the kart's side: with an extent of 100, a penetration of 80 gives
        // 20 and one of -80 gives -20. The kart has to be inside the box, or the sign flips and
        // the kart is pulled back to the face.
        const i32 way = (penetration[i] < 0 ? -extent[i] : extent[i]) - penetration[i];
        if (winner < 0 || std::abs(way) < std::abs(best)) best = way, winner = i;
    }
    if (winner < 0) return;
    const i32 x = (best * axes[winner] >> 12) << 8, z = (best * axes[winner + 6] >> 12) << 8;
    if (kart.kartFlags & KartFlag::ComputerDriven) return Mover_MoveKart(kart, x, z);
    kart.position.x += x;
    kart.position.z += z;
}

void Mover_CarryKarts(const Instance& mover, i32 radius, i32 heightLimit, i32 angleStep) {
    constexpr i32 Margin = 96;
    const SinCos turn = Math_SinCos(angleStep);
    const LVec3& centre = mover.matrix.t;
    for (const Ptr<Driver> driver : Game().drivers) {
        if (!driver) continue;
        const i32 x = driver->position.x - centre.x * 256, z = driver->position.z - centre.z * 256;
        const i64 distanceSq = i64(x >> 8) * (x >> 8) + i64(z >> 8) * (z >> 8), reach = radius + Margin;
        if (distanceSq > reach * reach || std::abs((driver->position.y >> 8) - centre.y) > heightLimit) continue;
        // Rotates the kart's offset from the centre: with an angleStep of 1024, an offset of
        // (25600, 0) becomes (0, -25600). Only the difference is passed on, and the kart's heading
        // isn't changed here.
        const i64 newX = (i64(x) * turn.cosine + i64(z) * turn.sine) / 4096, newZ = (i64(z) * turn.cosine - i64(x) * turn.sine) / 4096;
        Mover_MoveKart(*driver, i32(newX - x), i32(newZ - z));
    }
}
