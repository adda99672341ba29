#include "game/world/kart/kart_speed.h"
#include "core/ids/geometry.h"
#include "core/ids/kart.h"
#include "core/ids/sound.h"
#include "core/table.h"
#include "game/engine/game_globals.h"
#include "game/engine/rumble.h"
#include "game/engine/surface.h"
#include "game/world/kart/kart_constants.h"
#include "game/world/kart/kart_motion.h"
#include "game/world/kart/kart_states.h"
#include "game/world/kart/kart_turbo.h"
#include <cstdlib>

namespace {
using namespace ids;

constexpr i32 Unit = 256;
constexpr i32 BrakeForce = 720, OverspeedLoss = 64;
constexpr auto GearForce = Table_Of<i32>({256, 176, 120, 80});  // in 256ths, by gear: near the wanted speed the engine is weaker
constexpr i32 JumpTicks = 160, JumpPause = 384;
constexpr i32 PadForce = 8000;

bool boosts(const Driver& d) { return d.reserves > 0 || d.superEngineTicks > 0; }

i32 steeringLoss(const Driver& d) {
    if (d.kartState == KartState::Drifting || (d.kartFlags & KartFlag::MaskOn) || boosts(d)) return 0;
    const i32 turn = std::abs(d.turnApplied) / Unit, limit = std::max<i32>(d.stats.turnDragLimit, 1);
    return d.stats.turnDrag * std::min(turn, limit) / limit;
}

i32 engineForce(const Driver& d, i32 speed, i32 wanted) {
    if (d.collisionResult & (TerrainFlag::Turbo | TerrainFlag::SuperTurbo)) return PadForce;
    if (boosts(d)) return d.stats.turboAcceleration;
    const i32 gear = Math_Clamp(speed * 4 / std::max(wanted, 1), 0, 3);
    return d.stats.acceleration * GearForce[gear] / Unit;
}

// Returns the change of the forward speed in 1/30 s.
i32 drive(Driver& d) {
    const i32 speed = d.forwardSpeed;
    i32 wanted = Math_StepToward(0, d.speedTarget, steeringLoss(d));
    if (d.speedClamp) wanted = Math_Clamp(wanted, -d.speedClamp, d.speedClamp);
    if (boosts(d) && wanted >= 0 && d.kartState != KartState::Crashing) wanted = Kart_TopSpeed(d);
    if (wanted < 0) return speed > 0 ? -std::min(BrakeForce, speed + KartSlow) : Math_Clamp(wanted - speed, -d.stats.acceleration, OverspeedLoss);
    if (wanted == 0) return 0;  // without gas the tyres' friction slows the kart
    if (speed < 0) return BrakeForce;
    if (speed < wanted) return std::min(engineForce(d, speed, wanted), wanted - speed);
    const i32 loss = OverspeedLoss * Kart_Ground(d).drag / Unit * (Kart_Ground(d).engineFactor < Unit && !boosts(d) ? 4 : 1);
    return -std::min(loss, speed - wanted);
}

void pushForward(Driver& d, i32 force) {
    d.acceleration = Body_ToWorld(d.bodyMatrix, {0, 0, force});
    d.accelerationSize = std::abs(force);
    d.velocity = {d.velocity.x + d.acceleration.x, d.velocity.y + d.acceleration.y, d.velocity.z + d.acceleration.z};
}

// Turns the nose of a kart that scrapes along a wall towards the direction of its movement, by the same share for each touch: in a second a kart touches a
// wall as often at 60 frames as at 30. Kart and camera are seen to turn more slowly.
void followWall(Driver& d) {
    constexpr i32 Angle = 4095, HalfTurn = 2048, Part = 4;
    if (!(d.kartFlags & KartFlag::OnWall) || d.speed < KartSlow || d.forwardSpeed <= 0) return;
    const i32 turn = Angle_Signed(d.moveYaw - d.headingYaw) / Part;
    d.wallTurn = i16(Math_Clamp(d.wallTurn + turn, -HalfTurn, HalfTurn));
    d.headingYaw = i16((d.headingYaw + turn) & Angle);
    d.cameraYaw = i16((d.cameraYaw + turn) & Angle);
    d.yawShown = i16((d.yawShown + turn) & Angle);  // was computed earlier in this frame
}

// How fast the kart rises because of the slope below.
i32 climbOn(const SVec3& normal, const LVec3& v) {
    constexpr i32 Steep = 20;
    return std::abs(normal.y) <= Steep ? 0 : -i32((i64(normal.x) * v.x + i64(normal.z) * v.z) / normal.y);
}

i32 highestRise() {
    constexpr i32 Usual = 14080, Most = 20480, MostTold = 80;
    const u32 told = Game().level ? Game().level->jumpLimit : 0;
    return !told ? Usual : told <= MostTold ? i32(told) * Unit : Most;
}

bool mayJump(const Driver& d) { return d.groundLatch && d.jumpCooldown <= 0; }

// Returns the jump's strength, 0: no jump.
i32 beginJump(Driver& d) {
    const i32 jump = d.stats.jump;
    if ((d.kartFlags & KartFlag::FireRequest) && d.weaponKind == Weapon::Spring) {
        d.kartFlags &= ~KartFlag::FireRequest;
        if (mayJump(d)) {
            Kart_PlaySound(d, Sound::Hop);
            return jump * 9 / 4;
        }
        d.prevFlags &= ~KartFlag::FireRequest;  // the kart can't jump now, so `countWeapon` mustn't take the spring away
    }
    if (d.jumpRequest) {
        const i32 strength = d.jumpRequest == 2 ? jump * 3 : jump * 3 / 2;
        if (d.jumpTimer <= 0 || d.jumpStrength != strength) Kart_PlaySound(d, Sound::Spring);
        return strength;
    }
    if (d.jumpPressed && mayJump(d)) {
        Kart_PlaySound(d, Sound::Jump);
        return jump;
    }
    return 0;
}

// At the end of a ramp the kart also rises with the ramp; the steeper of the last two slopes counts.
void takeOff(Driver& d, i32 strength) {
    const i32 now = climbOn(d.groundNormal, d.velocity), before = climbOn(d.previousNormal, d.velocity);
    const i32 climb = std::abs(before) > std::abs(now) ? before : now;
    const i32 rise = std::min(Math_LengthFixed(strength, climb, 0) + climb, highestRise());
    d.velocity.y = std::max(d.velocity.y, rise);
    d.jumpStrength = i16(std::min(strength, 0x7FFF));
    d.jumpTimer = JumpTicks;
    d.jumpCooldown = JumpPause;
    d.jumpRequest = d.jumpPressed = d.groundLatch = 0;
    d.kartFlags = (d.kartFlags | KartFlag::Jumping | KartFlag::DriftStage | KartFlag::Airborne) & ~KartFlag::OnGround;
}
}  // namespace

i32 Kart_CruisingSpeed(const Driver& d) {
    const i32 fruit = std::min<i32>(d.fruitCount, JuicedFruit);
    return d.stats.speedLow + (d.stats.speedHigh - d.stats.speedLow) * fruit / JuicedFruit;
}

i32 Kart_TopSpeed(const Driver& d) {
    const KartStats& s = d.stats;
    i32 top = Kart_CruisingSpeed(d);
    if (d.reserves > 0) top += d.turboSpeed;
    if (d.superEngineTicks > 0) top = std::max(top, s.speedHigh + Kart_TurboSpeed(0));
    if (d.clockTicks || d.effectTimerA > 0) top = top * 3 / 4;
    if (d.carriedObject || d.cloudThread) top -= s.speedPenalty / 2;
    if (!boosts(d) && !(d.kartFlags & KartFlag::MaskOn)) top = top * Kart_Ground(d).engineFactor / Unit;
    return std::max(top, 0);
}

void Kart_SpeedStep(Thread*, Driver* driver) {
    Driver& d = *driver;
    Kart_VelocityToSpeedAngles(d);
    followWall(d);
    d.acceleration = {};
    d.accelerationSize = 0;
    if (d.kartFlags & KartFlag::OnGround) {
        pushForward(d, Kart_PerFrame(drive(d)));
        if (Kart_Ground(d).slope) pushForward(d, Kart_PerFrame(Kart_Ground(d).slope * std::abs(d.forwardSpeed) / Unit));
    }
    if (const i32 strength = beginJump(d)) takeOff(d, strength);
    d.jumpPressed = 0;
    Kart_VelocityToSpeedAngles(d);
    d.boostSpeed = i16(d.reserves > 0 ? d.turboSpeed : std::max(d.boostSpeed - Kart_PerFrame(OverspeedLoss), 0));
}

void Kart_SpeedSlot(Thread* thread, Driver* driver) {
    Driver& d = *driver;
    Kart_SpeedStep(thread, driver);
    if (d.kartFlags & KartFlag::Jumping) return Driver_EnterDrivingState(thread, driver);
    if (d.kartFlags & KartFlag::Touched) return;
    d.acceleration = {};
    d.boostSpeed = 0;
    d.velocity = {};
    d.speed = d.forwardSpeed = d.sideSpeed = 0;
    if (d.kartFlags & KartFlag::OnGround) d.position = d.previousPosition;
}
