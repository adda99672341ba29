/*
 * Turns steering into the turn rate and body angle of a sliding kart, and runs a gauge whose last
 * part rewards a press with a turbo. Kart_BeginDrift fixes the side of the slide and fills the
 * gauge, Kart_StepDriftGauge drains it by the ticks of the frame, and Kart_TakeDriftBoost refills
 * it until three boosts are taken. They share slideCharge and driftCounter, which Kart_EndDrift
 * clears.
 */
#include "game/world/kart/kart_drift.h"
#include "core/ids/kart.h"
#include "core/settings.h"
#include "core/table.h"
#include "game/engine/game_globals.h"
#include "game/world/kart/kart_motion.h"
#include "game/world/kart/kart_steering.h"
#include "game/world/kart/kart_turbo.h"
#include <cstdlib>

namespace {
using namespace ids;

constexpr i32 Angle = 4095;
constexpr i32 LeastSteer = 24, LeastSpeed = 5120;
constexpr i32 BoostsInDrift = 3, GaugeUnit = 32;
constexpr i32 BoostTicks[2] = {480, 960};  // for a press at the beginning and at the end of the sweet spot
constexpr auto BoostFire = Table_Of<i32>({0, 128, 256});

// The stats count in units of 32 ticks, while slideCharge counts single ticks: a stat of 10 gives
// 320 ticks.
i32 sweetSpot(const Driver& d) { return d.stats.slideSweetSpot * GaugeUnit; }
i16 fullGauge(const Driver& d) { return i16(d.stats.slideChargeMax * GaugeUnit); }

i32 wantedRate(const Driver& d) {
    const KartStats& s = d.stats;
    // Above 0 when the player steers into the slide, whichever side it goes to, so one formula
    // serves both directions.
    const i32 into = d.steerInput * d.driftDirection;
    const i32 middle = (s.driftTurnMin + s.driftTurnMax) / 2, gain = into > 0 ? s.driftSteer : s.driftCounterSteer;
    return d.driftDirection * Math_Clamp(middle + gain * into / 128, s.driftTurnMin, s.driftTurnMax);
}

void pointInside(Driver& d) {
    const i32 into = d.steerInput * d.driftDirection;
    const i32 wanted = d.driftDirection * (d.stats.driftAngle + into / 2), missing = std::abs(wanted - d.slideAngle);
    // The step is an eighth of the missing angle, at least 1 so that the target is reached. It is
    // itself approached gradually, so the body doesn't jerk when the slide begins.
    const i32 rate = std::min<i32>(std::max(missing / 8, 1), d.stats.slideReturnCap);
    d.slideReturnRate = i16(Math_StepToward(rate, d.slideReturnRate, Kart_PerFrame(8)));
    d.slideAngle = i16(Math_StepToward(wanted, d.slideAngle, Kart_PerFrame(d.slideReturnRate)));
}

// `cameraYaw` turns ahead of the kart while the slide begins, and comes back afterwards.
void leadCamera(Driver& d) {
    const i32 ticks = Game().frameTicks, camera = Angle_Signed(d.cameraYaw - d.headingYaw);
    if (d.driftHoldTimer > 0) {
        d.driftHoldTimer = i16(std::max(d.driftHoldTimer - ticks, 0));
        d.cameraYaw = i16((d.cameraYaw + d.driftDirection * Kart_PerFrame(d.stats.driftCamera)) & Angle);
    } else if (camera) {
        const i32 back = Math_Clamp(std::abs(camera) / 8, 1, 2 * ticks);
        d.cameraYaw = i16((d.headingYaw + Math_StepToward(0, camera, back)) & Angle);
    }
}
}  // namespace

bool Kart_MayDrift(const Driver& d) {
    return (d.kartFlags & KartFlag::OnGround) && d.jumpTimer <= 0 && std::abs(d.steerInput) >= LeastSteer && d.forwardSpeed >= LeastSpeed;
}

void Kart_BeginDrift(Driver& d) {
    constexpr i16 CameraLead = 320;
    // The side stays fixed for the whole slide. Kart_MayDrift asks for a steering input of at
    // least 24, so after that check the sign is clear.
    d.driftDirection = d.steerInput < 0 ? -1 : 1;
    d.driftCounter = d.driftTimer = 0;
    d.driftHoldTimer = CameraLead;
    d.slideCharge = fullGauge(d);
    d.kartFlags |= KartFlag::Sliding;
}

void Kart_EndDrift(Driver& d) {
    d.slideCharge = d.driftCounter = d.driftTimer = d.driftHoldTimer = 0;
    d.kartFlags &= ~(KartFlag::Sliding | KartFlag::SkidBoth | KartFlag::DriftStage);
}

void Kart_StepDriftGauge(Driver& d) {
    // This timer goes on after the gauge has run out, up to its own limit.
    d.driftTimer = i16(std::min<i32>(d.driftTimer + Game().frameTicks, d.stats.driftTime * GaugeUnit));
    if (d.slideCharge <= 0) return;
    d.slideCharge = i16(std::max(d.slideCharge - Game().frameTicks, 0));
    if (d.slideCharge == 0) d.driftCounter = BoostsInDrift;  // a missed boost ends the boosts of this slide
}

bool Kart_TakeDriftBoost(Driver& d) {
    const i32 sweet = sweetSpot(d), left = d.slideCharge;
    if (left <= 0 || d.driftCounter >= BoostsInDrift) return false;
    // A press before the sweet spot empties the gauge and uses up all remaining boosts.
    if (left > sweet) {
        d.slideCharge = 0;
        d.driftCounter = BoostsInDrift;
        return false;
    }
    const bool isPerfect = left * 4 <= sweet && Kart_TakesOption(d, g_settings.nfPerfectBoost);
    // Here `left` lies between 1 and `sweet`, so the divisor is above 0. With a sweet spot of 320,
    // a press at 320 gives 480 ticks and one at 80 gives 840, or 1260 if it counts as perfect.
    const i32 ticks = BoostTicks[1] - (BoostTicks[1] - BoostTicks[0]) * left / sweet;
    Kart_AddTurbo(&d, isPerfect ? ticks * 3 / 2 : ticks, 0, BoostFire[d.driftCounter]);
    d.kartFlags |= KartFlag::DriftStage;
    d.slideCharge = ++d.driftCounter < BoostsInDrift ? fullGauge(d) : 0;
    return true;
}

void Kart_DriftSteerStep(Thread*, Driver* driver) {
    Driver& d = *driver;
    constexpr i32 SwingFrames = 8;
    leadCamera(d);
    pointInside(d);
    const i32 wanted = wantedRate(d);
    const bool tighter = std::abs(wanted) > std::abs(d.turnRate);
    d.turnRate = i16(Math_StepToward(wanted, d.turnRate, Kart_PerFrame(tighter ? d.stats.driftTurnUp : d.stats.driftTurnDown)));
    d.driftReference = i16(Math_StepToward(0, d.driftReference, Kart_PerFrame(d.stats.driftReturn)));
    // pointInside has to run first: the condition needs the new slide angle to exceed seven
    // eighths of driftAngle, for example 70 of 80.
    Kart_SwingBody(d, std::abs(d.slideAngle) * 8 > d.stats.driftAngle * 7 && !d.leanVelocity, d.driftDirection, SwingFrames);
    Kart_TurnBy(d, d.turnRate);
    Kart_ShowHeading(d, d.headingYaw + d.slideAngle + d.driftReference + d.leanShown);
    d.kartFlags |= KartFlag::SkidBoth;
}
