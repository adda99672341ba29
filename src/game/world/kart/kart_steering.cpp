/*
 * Turns a kart and works out the angle at which its body is shown. Every heading step here passes
 * turnRate to Kart_TurnBy, which moves the yaws of the heading, the travel and the camera, and
 * then gives Kart_ShowHeading the heading plus the body's offsets. Normal steering uses
 * driftReference, slideAngle and leanShown as offsets; the held, bumped and spinning states use
 * driftAngle and spinOffset. Rates are in 1/256 of an angle step, and Kart_PerFrame scales them to
 * the length of the frame.
 */
#include "game/world/kart/kart_steering.h"
#include "core/ids/geometry.h"
#include "core/ids/kart.h"
#include "game/engine/game_globals.h"
#include "game/engine/object_transform.h"
#include "game/engine/surface.h"
#include "game/engine/transform.h"
#include "game/engine/whole_frame.h"
#include "game/world/kart/kart_motion.h"
#include <algorithm>
#include <cstdlib>

namespace {
using namespace ids;

// `Angle` masks a yaw to a full turn of 4096 steps, also for negative sums: -10 becomes 4086.
// `Unit` stands for 1 in rates and ground factors.
constexpr i32 Angle = 4095, Unit = 256;
constexpr i32 StandingSpeed = 16;    // up to this speed a kart on the ground can't be steered
constexpr i32 SlowTurnSpeed = 1536;  // below this speed the body points less far into a turn
constexpr i32 SwingSpeed = 20, SwingBack = 10, SwingLimit = 50, SwingStart = 9, SwingFrames = 7;

i32 signOf(i32 value) { return value < 0 ? -1 : value > 0; }
// Takes away an eighth, but only in whole frames: 80 becomes 70. Below 8 the division gives 0, so
// a small rest remains.
i16 fade(i16 value) { return isWholeFrame() ? i16(value - value / 8) : value; }

void relaxSlide(Driver& d) {
    // The body returns by an eighth of the angle, so an angle of 400 asks for 50, unless
    // slideReturnCap is lower. The rate itself changes gradually, so the return starts softly.
    const i32 wanted = std::min<i32>(std::max(1, std::abs(d.slideAngle) / 8), d.stats.slideReturnCap);
    d.slideReturnRate = i16(Math_StepToward(wanted, d.slideReturnRate, Kart_PerFrame(8)));
    d.slideAngle = i16(Math_StepToward(0, d.slideAngle, Kart_PerFrame(d.slideReturnRate)));
}

// True: the kart is in reverse, so it turns the other way.
bool isMirrored(Driver& d) {
    // While gas and movement disagree, neither line applies and the old direction stays. A kart
    // that brakes from forward speed is therefore steered normally until it has stopped.
    if (d.speedTarget < 0 && d.forwardSpeed <= 0) d.steerDirection = -1;
    if (d.speedTarget >= 0 && d.forwardSpeed >= 0) d.steerDirection = 1;
    return d.steerDirection < 0;
}

i32 wantedRate(Driver& d) {
    i32 wanted = d.steerInput * 2 * d.stats.turn;  // angle x 256 in 1/30 s; `turn` is the angle at full lock
    const bool mirrored = isMirrored(d);
    if (mirrored) wanted = -wanted;
    d.kartFlags = mirrored ? d.kartFlags | KartFlag::Reversing : d.kartFlags & ~KartFlag::Reversing;
    const i32 speed = std::abs(d.forwardSpeed);
    if (!(d.kartFlags & KartFlag::OnGround) || speed >= KartSlow) return wanted;
    // Between the two limits the turn grows evenly with speed; halfway it is half of the wanted
    // rate. In the air this reduction doesn't apply.
    return speed <= StandingSpeed ? 0 : wanted * (speed - StandingSpeed) / (KartSlow - StandingSpeed);
}

i32 nextRate(const Driver& d, i32 wanted) {
    const KartStats& s = d.stats;
    const i32 grip = Kart_Ground(d).grip;
    const i32 up = Kart_PerFrame((s.turn * 100 + s.turnBase) * grip / Unit), down = Kart_PerFrame((s.turn * 50 + s.turnBase) * grip / Unit);
    const i32 rate = d.turnRate;
    // Only a larger turn to the same side, or one from 0, uses the faster rate. Steering back or
    // to the other side uses `down`, where `turn` counts half as much.
    const bool grows = wanted != 0 && signOf(wanted) * rate >= 0 && std::abs(wanted) > std::abs(rate);
    return Math_StepToward(wanted, rate, grows ? up : down);
}

i32 swingSpeed(const Driver& d, i32 missing) {
    constexpr i32 FarFaster = 15;
    const KartStats& s = d.stats;
    // The two comparisons add up to 0, 1 or 2 and so choose the limit for light, medium or hard
    // steering.
    const i32 steer = std::abs(d.steerInput), limit = s.approachLimit[(steer > s.turnLimitLow) + (steer > s.turnLimitHigh)];
    const i32 most = std::abs(missing) > s.approachThreshold ? limit * FarFaster : limit;
    // A quarter of the missing angle, rounded up: 10 gives 3 and 1 gives 1, so the last steps
    // aren't lost to rounding.
    const i32 wanted = signOf(missing) * std::min((std::abs(missing) + 3) / 4, most);
    return Math_StepToward(wanted, d.steerResponse, Kart_PerFrame(s.approachRate));
}

// The body points further into a turn than the kart drives.
void offsetBody(Driver& d) {
    const KartStats& s = d.stats;
    const i32 most = Math_InterpolateClamped(std::abs(d.steerInput), s.turnLimitLow, s.turnLimitHigh, s.turnStraight, s.turnMax);
    const i32 speed = std::min<i32>(std::abs(d.forwardSpeed), s.speedLow), full = std::max<i32>(s.speedLow, 1);
    d.turnLimit = i16(most);
    // The offset grows with speed up to speedLow: at half of it, the body points half as far into
    // the turn. `full` is at least 1 because of the division.
    const i32 wanted = signOf(d.turnRate) * most * speed / full;
    const i32 missing = wanted - d.driftReference;
    d.steerResponse = i16(swingSpeed(d, missing));
    d.driftReference = i16(d.driftReference + Kart_PerFrame(d.steerResponse * Kart_Ground(d).slideFactor / Unit));
}
}  // namespace

void Kart_TurnBy(Driver& d, i32 rate) {
    // Grip is capped at 1, then reduced by the hold of the tyres. It decides how much of a turn
    // the travel follows.
    const i32 turn = Kart_PerFrame(rate / Unit), grip = std::min<i32>(Kart_Ground(d).grip, Unit) * Kart_TyreHold(d) / FullHold;
    d.turnApplied = i16(Math_Clamp(rate, -0x7FFF, 0x7FFF));
    d.yawDelta = i16(turn);
    d.headingYaw = i16((d.headingYaw + turn) & Angle);
    // With half grip, a turn of 40 moves the travel by only 20, and the kart slides. In the air
    // moveYaw stays, so steering doesn't bend the flight.
    if (d.kartFlags & KartFlag::OnGround) d.moveYaw = i16((d.moveYaw + turn * grip / Unit) & Angle);
    // During a spin the camera follows only 10/256 of the turn.
    const i32 factor = d.kartState == KartState::Spinning ? 10 : Kart_Ground(d).turnFactor;
    d.cameraYaw = i16((d.cameraYaw + turn * factor / Unit) & Angle);
}

// Only yawShown gets the shown angle; bodyMatrix and rotation use the real heading. upVector and
// headingYaw must be up to date before the call, and each call moves the old rotation to
// previousRotation.
void Kart_ShowHeading(Driver& d, i32 shownYaw) {
    d.yawShown = i16(shownYaw & Angle);
    Matrix_FromUpAndYaw(d.bodyMatrix, d.upVector, d.headingYaw);
    d.previousRotation = d.rotation;
    const i32 rise = d.bodyMatrix.m[1][2], roll = d.bodyMatrix.m[1][0];
    d.rotation = {i16(-Math_Atan2(rise, Math_LengthFixed(d.bodyMatrix.m[0][2], 0, d.bodyMatrix.m[2][2]))), d.headingYaw,
                  i16(Math_Atan2(roll, d.bodyMatrix.m[1][1]))};
}

void Kart_SwingBody(Driver& d, bool starts, i32 side, i32 frames) {
    // A new swing starts only when none is running and the body is nearly back, so a held turn
    // can't restart it halfway.
    if (starts && d.leanCount <= 0 && std::abs(d.leanShown) <= SwingStart) {
        d.leanCount = i16(frames * 32);
        d.leanVelocity = i16(side * SwingSpeed);
    }
    // The swing goes out until its time is over or it has passed the limit. In frames of 1/30 s it
    // goes 20, 40, 60 and then returns by 10 each.
    if (d.leanCount > 0 && std::abs(d.leanShown) <= SwingLimit) {
        d.leanCount = i16(d.leanCount - Game().frameTicks);
        d.leanShown = i16(d.leanShown + Kart_PerFrame(d.leanVelocity));
        return;
    }
    d.leanCount = 0;
    d.leanVelocity = i16(-signOf(d.leanShown) * SwingBack);
    d.leanShown = i16(Math_StepToward(0, d.leanShown, Kart_PerFrame(SwingBack)));
}

void Kart_SteerStep(Thread*, Driver* driver) {
    Driver& d = *driver;
    relaxSlide(d);
    d.turnRate = i16(Math_Clamp(nextRate(d, wantedRate(d)), -0x7FFF, 0x7FFF));
    offsetBody(d);

    const bool leans = (d.kartFlags & KartFlag::OnGround) && !(Kart_Ground(d).flags & TerrainFlag::NoLean);
    // Settled means that the body has passed three quarters of its limit and has almost stopped
    // moving.
    const bool settled = std::abs(d.driftReference) * 4 > d.turnLimit * 3 && std::abs(d.steerResponse) <= 1 && d.turnLimit > d.stats.turnStraight;
    Kart_SwingBody(d, leans && settled && !d.leanShown && std::abs(d.steerInput) > d.stats.turnLimitHigh, signOf(d.driftReference), SwingFrames);

    Kart_TurnBy(d, d.turnRate);
    const i32 speed = std::abs(d.forwardSpeed);
    // At a speed of 768 the body shows half of its offset, so a slow kart doesn't stand askew.
    const i32 ahead = speed < SlowTurnSpeed ? d.driftReference * speed / SlowTurnSpeed : d.driftReference;
    Kart_ShowHeading(d, d.headingYaw + ahead + d.slideAngle + d.leanShown);
}

void Kart_UpdateHeading(Thread*, Driver* driver) {
    Driver& d = *driver;
    const i32 ticks = Game().frameTicks;
    Kart_TurnBy(d, d.turnRate);
    // Taken before driftAngle shrinks, so the smaller angle shows in the next frame.
    const i32 shown = d.spinOffset + d.driftAngle + d.headingYaw;
    d.yawSettle = i16(Math_StepToward(0, d.yawSettle, ticks));
    d.driftAngle = i16(Math_StepToward(0, d.driftAngle, 4 * ticks));
    Kart_ShowHeading(d, shown);
}

static void turnDamped(Driver& d) {
    constexpr i16 FreeTurn = 10000;
    d.turnLimit = FreeTurn;
    d.turnRate = fade(d.turnRate);
    d.spinOffset = fade(d.spinOffset);
    d.yawSettle = i16(Math_StepToward(0, d.yawSettle, Game().frameTicks));
    Kart_TurnBy(d, d.turnRate);
    Kart_ShowHeading(d, d.spinOffset + d.driftAngle + d.headingYaw);
}

void Kart_UpdateHeadingDamped(Thread*, Driver* driver) {
    driver->driftAngle = i16(Angle_Signed(driver->driftAngle + Kart_PerFrame(driver->spinVelocity)));
    turnDamped(*driver);
}

void Kart_UpdateHeadingSpin(Thread*, Driver* driver) {
    Driver& d = *driver;
    // Near: angle before the end at which the spin slows down; Slowest: least angle that the spin then covers in 1/30 s
    constexpr i32 Near = 400, Slowest = 32;
    const i32 before = d.driftAngle;
    // True when the spin moves towards straight ahead and less than 400 is left.
    const bool arrives = before && signOf(before) != signOf(d.spinVelocity) && std::abs(before) < Near;
    // Halves the rest each time, but covers at least 32, or it would creep at the end. From -300
    // in frames of 1/30 s: -150, -75, -38, -6, and the next step crosses 0.
    if (arrives) d.spinVelocity = i16(-signOf(before) * std::max(std::abs(before) / 2, Slowest));
    const i32 after = Angle_Signed(before + Kart_PerFrame(d.spinVelocity));
    d.driftAngle = i16(after);
    // Reaching or crossing 0 ends the spin exactly straight; otherwise it would swing past and
    // turn on.
    if (arrives && signOf(before) * signOf(after) <= 0) d.driftAngle = d.spinVelocity = 0;
    turnDamped(d);
}

// Doesn't stop at straight ahead as the spin does: the speed fades, from 420 to 368 in the first
// whole frame, and Driver_EnterDrivingState takes over the angle that is left.
void Kart_UpdateHeadingDecay(Thread*, Driver* driver) {
    driver->driftAngle = i16(Angle_Signed(driver->driftAngle + Kart_PerFrame(driver->spinVelocity)));
    driver->spinVelocity = fade(driver->spinVelocity);
    turnDamped(*driver);
}
