// The movement of a computer kart.
#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "core/ids/geometry.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/sound.h"
#include "core/table.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/scratchpad.h"
#include "game/engine/sound/sound.h"
#include "game/engine/surface.h"
#include "game/engine/transform.h"
#include "game/engine/whole_frame.h"
#include "game/world/camera/camera_place.h"
#include "game/world/collision/coll.h"
#include "game/world/kart/kart_motion.h"
#include "game/world/kart/kart_turbo.h"
#include "game/world/robot/robot.h"
#include "game/world/robot/robot_step.h"

#include <algorithm>

using namespace ids;

namespace {
// Turns a kart's progress on its segment into a place, a height and a reaction to hits. The
// functions share a `RobotStep`, whose segment, length and flags come from robot_lane.cpp.
// `Robot_PlaceOnLane` finds the lane's place and `groundY`, `Robot_Fall` moves `pathPos.y`, and
// `Robot_Land` compares the two to let the kart fly, bounce or roll. `Robot_React` plays out what
// `Robot_OnHit` began, and `RobotFlag::HitReaction` decides in `Robot_Land` between bouncing and
// rolling.
constexpr u32 DriftMarks = NavFlag::DriftMinus | NavFlag::DriftPlus;
constexpr i32 HopSpeed = 5120;

// `Robot_ConvertDriver` doesn't change the model, so a player's kart that the computer took over
// still counts as human and its jumps and landings are heard.
bool isHuman(const RobotStep& s) { return s.thread->modelIndex == Model::PlayerKart; }
// `part` runs from 0 to 4096: between 100 and 300, a part of 1024 gives 150.
i32 between(i32 a, i32 b, i32 part) { return a + ((b - a) * part >> 12); }

// `Driver::driftStage` is the index of the next stage, so the table must be sorted by `above`.
// Stages with `reserves` 0 give no turbo.
struct DriftStage {
    i32 above;  // ticks of drifting before the stage begins
    i16 glow;   // value for Driver::turboGlow, which nothing reads
    i16 reserves, fireLevel;
};
constexpr auto DriftStages =
    Table_Of<DriftStage>({{480, 160, 0, 0}, {960, 0, 240, 128}, {1440, 160, 0, 0}, {1920, 0, 480, 256}, {2400, 160, 0, 0}, {2880, 0, 720, 384}});

void drift(RobotStep& s) {
    Driver& d = s.d;
    // Leaving the marks or ending the skid loses the time gathered, and the next drift begins at
    // the first stage.
    if (!(d.kartFlags & KartFlag::SkidFront) || !(s.flags & DriftMarks)) {
        d.driftTime = d.driftStage = d.turboGlow = 0;
        return;
    }
    d.kartFlags |= KartFlag::DriftStage;
    d.driftTime = i16(std::min(d.driftTime + s.ticks, 0x7FFF));
    if (d.driftStage >= i32(std::size(DriftStages)) || d.driftTime <= DriftStages[d.driftStage].above) return;
    const DriftStage& stage = DriftStages[d.driftStage++];
    d.turboGlow = stage.glow;
    if (stage.reserves) Kart_AddTurbo(&d, stage.reserves, 0, s.behind ? stage.fireLevel : 0);
}

void easeBack(i32& offset, i32& velocity) {
    constexpr i32 Step = 1092;
    // The push still moves the kart while a fixed step pulls it back. With whole steps, an offset
    // of 3000 and a velocity of 1000 give 3000 + 2000 - 1092 = 3908.
    offset = Math_StepToward(0, offset + perFrame(2 * velocity), perFrame(Step));
    // Halved on whole frames, so that a push doesn't fade twice as fast at 60 frames a second.
    // Division takes both 1 and -1 to 0, so the velocity does run out.
    if (isWholeFrame()) velocity /= 2;
}

void returnToLane(Driver& d) {
    if (!(d.robotFlags & RobotFlag::Pushed)) return;
    easeBack(d.pushOffset.x, d.pushVel.x);
    easeBack(d.pushOffset.z, d.pushVel.z);
    d.pushVel.y = 0;
    // From now on `Robot_PlaceOnLane` uses the lane's own height again.
    if (!d.pushOffset.x && !d.pushOffset.z) d.robotFlags &= ~RobotFlag::Pushed;
}

// Beside the lane, the lane's own height is wrong. False: karts fall there.
bool findGround(RobotStep& s) {
    constexpr u8 NoZone = 255;
    Driver& d = s.d;
    // Turns the short way round: from 4000 to 100 it is +196, and halfway the yaw is 4098, which
    // wraps to 2.
    const i32 from = Nav_Angle(s.from->yaw), turn = Angle_Signed(Nav_Angle(s.to->yaw) - from);
    d.pathYaw = i16((from + (turn * s.part >> 12)) & 4095);
    const LVec3 at{d.pathPos.x + d.pushOffset.x, d.pathPos.y, d.pathPos.z + d.pushOffset.z}, &before = d.previousPosition;
    if (s.grounded && at.x == before.x && at.z == before.z) {  // the height that is found depends a little on where the search begins, so the kart would hop
        d.groundY = before.y;
        return true;
    }
    const CollQuery& query = Coll_SearchColumn(Coll_Whole(at), {.above = 128, .below = 256});
    // Without ground in reach, the lane's height from `Robot_PlaceOnLane` stays.
    if (!query.mesh || !query.quadHits) return true;
    d.groundY = query.hitPoint.y << 8;
    if (query.hitQuad->checkpoint != NoZone) d.quadZone = query.hitQuad->checkpoint;
    d.groundNormal = query.hitNormal;
    return !(query.hitQuad->quadFlags & QuadFlag::FallOrGrid);
}

// The length of a segment differs between air and ground, so progress is rescaled to keep the kart
// at the same share of it. With 300 in the air and 500 on the ground, 150 becomes 250.
// `toAirLength` does the reverse at take-off.
void toGroundLength(RobotStep& s) {
    const i32 air = s.from->airLength, progress = s.d.navProgress >> 8;
    if (air > 0) s.d.navProgress = s.from->groundLength * progress / air << 8;
}
void toAirLength(RobotStep& s) {
    const i32 ground = s.from->groundLength, progress = s.d.navProgress >> 8;
    if (ground > 0) s.d.navProgress = s.from->airLength * progress / ground << 8;
}

void hearLanding(const Driver& d) {
    constexpr i32 Soft = 0x300, Hard = 0x1400, Softest = 75, Loudest = 200;
    const i32 drop = d.vertDrop - d.previousVertDrop;
    // Rises evenly between the two limits: a drop of 2944 gives 2176 * 125 / 4352 + 75 = 137.
    const i32 volume = drop <= Soft ? Softest : drop < Hard ? (drop - Soft) * 125 / (Hard - Soft) + Softest : Loudest;
    Sound_PlayEffect(Sound::Land, SoundRetrigger, Sound_Word(volume, 128, 128, d.kartFlags & KartFlag::Echo));
}

void payOutFlight(RobotStep& s) {
    struct Payout {
        i32 airTime, fireLevel;
    };
    // Longest flight first, since the first match pays: 1000 ticks give fire level 96, and 640 or
    // fewer give nothing.
    static constexpr Payout Flights[] = {{1440, 192}, {960, 96}, {640, 0}};
    constexpr i32 Reserves = 720;
    for (const Payout& flight : Flights)
        if (s.d.airTime > flight.airTime) return Kart_AddTurbo(&s.d, Reserves, 0, s.behind ? flight.fireLevel : 0);
}

void bounce(RobotStep& s) {
    constexpr i32 Bounces = 2, Rest = 10;
    Driver& d = s.d;
    if (!s.grounded) toGroundLength(s);
    d.vertSpeed = -d.vertSpeed / 2;
    ++d.bounceCount;
    if (d.hitKind == RobotReaction::Spin) d.kartFlags |= KartFlag::SkidBoth;
    // `Robot_OnHit` sets the count to 0, so the third bounce ends the tumble. Its timer doesn't
    // end it.
    if (d.hitKind == RobotReaction::Tumble && d.bounceCount > Bounces) {
        d.pathSpeed = 0;
        d.waitFrames = i16(frames(Rest));
        d.robotFlags &= ~(RobotFlag::HitReaction | RobotFlag::NoEffects | RobotFlag::LowGravity);
    }
    d.pathPos.y = d.groundY;
}

void roll(RobotStep& s) {
    constexpr i32 Highest = 16000, DriftAngle = 682;
    Driver& d = s.d;
    if (!s.grounded) {
        if (isHuman(s)) hearLanding(d);
        toGroundLength(s);
        // Needs `airTime`, which `Robot_Land` clears after this call.
        payOutFlight(s);
        d.kartFlags |= KartFlag::JustLanded;
    }
    d.pathPos.y = d.groundY;
    // The kart takes on the rise of the ground since the last frame, so it flies off where the
    // lane drops away. At 60 frames a second the rise covers half the time and is doubled.
    d.vertSpeed = s.advance ? (d.groundY - d.previousPosition.y) * (fps60Mode ? 2 : 1) : 0;
    if ((s.flags & NavFlag::Jump) || d.carriedObject) {
        d.vertSpeed += HopSpeed;
        d.kartFlags |= KartFlag::Jumping;
        if (isHuman(s)) Kart_PlaySound(d, Sound::Jump);
    }
    d.vertSpeed = std::min(d.vertSpeed, Highest);
    d.kartState = s.flags & DriftMarks ? KartState::Drifting : KartState::Driving;
    d.driftSteer = i16(s.flags & NavFlag::DriftMinus ? -DriftAngle : s.flags & NavFlag::DriftPlus ? DriftAngle : 0);
}

bool spin(Driver& d, i32 least) {  // turns a kart that spins after a hit, more slowly in each frame; false once the speed is below `least`
    const i32 slower = perFrame(12);
    d.steerOffset = i16((d.steerOffset + perFrame(d.spinAngle)) & 4095);
    d.spinAngle = i16(d.spinAngle - slower);
    if (d.spinAngle >= least) return true;
    d.spinAngle = d.steerOffset = 0;
    return false;
}

// The flag alone ends a reaction; `hitKind` and the timer keep their old values.
void endReaction(Driver& d) { d.robotFlags &= ~(RobotFlag::HitReaction | RobotFlag::NoEffects); }
}  // namespace

void Robot_Fall(RobotStep& s) {
    constexpr i32 Fastest = -20480, LowGravity = 41;
    Driver& d = s.d;
    // Stays set after the frame is passed, until the kart lands.
    if (s.from->extra & NavExtra::LowGravity) d.robotFlags |= RobotFlag::LowGravity;
    const i32 gravity = d.robotFlags & RobotFlag::LowGravity ? d.stats.gravity * LowGravity / 100 : d.stats.gravity;
    // Speeds are per 32 ticks, so a step of 16 ticks adds half the gravity. The limit keeps a long
    // fall from getting faster and faster.
    d.vertSpeed = std::max(d.vertSpeed - (gravity * s.ticks >> 5), Fastest);
    d.pathPos.y += d.vertSpeed * s.ticks >> 5;
}

void Robot_Boost(RobotStep& s) {
    constexpr Boost Short{120, 2304}, Long{720, 384};
    Driver& d = s.d;
    drift(s);
    if (s.flags & NavFlag::ShortBoost) Kart_AddTurbo(&d, Short.ticks, TurboFlag::UpToAmount, Short.fireLevel);
    if (s.flags & NavFlag::LongBoost) Kart_AddTurbo(&d, Long.ticks, TurboFlag::UpToAmount, Long.fireLevel);
    if (s.flags & (NavFlag::ShortBoost | NavFlag::LongBoost)) d.robotFlags |= RobotFlag::BoostSpeed;
}

static void findRest(RobotStep& s) {
    const Driver& d = s.d;
    if (!s.length) return;
    const i64 way = std::min(d.navProgress, s.length << 8);
    // The part of the place that rounding to whole units loses. From 0 to 100 over a length of
    // 300, progress 25700 gives exactly 8566, while `pathPos` holds 33 << 8 = 8448, so 118 is
    // left. The product needs 64 bits.
    const auto rest = [&](i32 from, i32 to, i32 place) { return i16((from << 8) + (to - from) * way / s.length - place); };
    const SVec3 &from = s.from->position, &to = s.to->position;
    s.rest = {rest(from.x, to.x, d.pathPos.x), rest(from.y, to.y, d.groundY), rest(from.z, to.z, d.pathPos.z)};
}

bool Robot_PlaceOnLane(RobotStep& s) {
    Driver& d = s.d;
    // A segment without length counts as its beginning, which avoids a division by zero.
    s.part = s.length ? std::min((d.navProgress >> 8) * 4096 / s.length, 4096) : 0;
    d.previousPosition = d.position;
    d.previousRotation = d.rotation;
    const SVec3 &from = s.from->position, &to = s.to->position;
    d.pathPos.x = between(from.x, to.x, s.part) << 8;
    d.pathPos.z = between(from.z, to.z, s.part) << 8;
    // At 60 frames a second the height keeps its fraction: 10 units at part 1000 give 625 instead
    // of 512, so slopes don't rise in whole units.
    d.groundY = fps60Mode ? (from.y << 8) + ((to.y - from.y) * s.part >> 4) : between(from.y, to.y, s.part) << 8;
    // Before `findGround`, which may replace the lane's height in `groundY`.
    findRest(s);
    returnToLane(d);
    if (d.robotFlags & (RobotFlag::Returning | RobotFlag::Pushed)) return findGround(s);
    d.quadZone = s.from->zone;
    return true;
}

bool Robot_Land(RobotStep& s) {
    Driver& d = s.d;
    const bool reacts = d.robotFlags & RobotFlag::HitReaction;
    // At 60 frames a second a kart would hop over each kink of the lane that it rolls over at 30.
    constexpr i32 Kink = 3 << 8;
    const i32 lift = fps60Mode && s.grounded && !reacts ? Kink : 0;
    if (d.pathPos.y >= d.groundY + lift) {
        // Steep segments already use the flat length, so their progress must not be rescaled.
        if (s.grounded && !s.steep) toAirLength(s);
        d.airTime = i16(std::min(d.airTime + s.ticks, 0x7FFF));
        d.kartFlags = (d.kartFlags & ~KartFlag::OnGround) | KartFlag::Airborne;
    } else {
        d.robotFlags &= ~RobotFlag::LowGravity;
        const bool safe = !(s.from->flags & NavFlag::SafeGroundEnds);
        if (safe && reacts) bounce(s);
        if (safe && !reacts) roll(s);
        d.airTime = 0;
        d.kartFlags = (d.kartFlags & ~KartFlag::Airborne) | KartFlag::OnGround;
        // Beyond the end of safe ground the kart neither bounces nor rolls, and the caller learns
        // that it has come down there.
        if (!safe) return false;
    }
    constexpr i32 Steering = 24, DriftSteering = 96;
    d.steerOffset = i16(Math_StepToward(d.driftSteer, d.steerOffset, perFrame(d.driftSteer ? DriftSteering : Steering)));
    return true;
}

bool Robot_React(RobotStep& s) {
    constexpr i32 SpinEnd = 256, BlastEnd = 512, SeesMask = 2880;
    Driver& d = s.d;
    if (!(d.robotFlags & RobotFlag::HitReaction)) return true;
    switch (d.hitKind) {
    case RobotReaction::Spin:
        d.kartState = KartState::Spinning;
        // With whole steps, a spin of 616 loses 12 a call and falls below 256 in the 31st, where
        // the kart stops.
        if (!spin(d, SpinEnd)) d.pathSpeed = 0, endReaction(d);
        return true;
    // `bounce` ends this reaction.
    case RobotReaction::Tumble: --d.robotHitTimer; return true;
    case RobotReaction::Blast:
        spin(d, BlastEnd);
        d.robotHitTimer = i16(d.robotHitTimer - s.ticks);
        if (d.robotHitTimer > 0) return true;
        // A burnt-out blast ends with a hop, after which the kart drives on.
        d.kartFlags |= KartFlag::Jumping;
        d.vertSpeed = HopSpeed;
        endReaction(d);
        return true;
    case RobotReaction::Rescue:
        d.kartState = KartState::MaskGrabbed;
        d.pathSpeed = 0;
        // The timer starts at 3360, so at 32 ticks a step the camera turns from the 17th call on.
        if (d.robotHitTimer < SeesMask) Kart_AimRespawnCamera(s.thread, &d);
        d.robotHitTimer = i16(d.robotHitTimer - s.ticks);
        if (d.robotHitTimer >= 1) return true;
        endReaction(d);
        d.waitFrames = i16(frames(1));
        // The one case that returns false: the time of the rescue is over.
        return false;
    default: endReaction(d); return true;
    }
}

void Robot_Jump(RobotStep& s) {
    constexpr i32 RunUp = 7200;
    constexpr u8 High = 2;
    Driver& d = s.d;
    if (d.jumpRequest) {
        const i32 speed = d.stats.jump * 3;
        // The greater speed wins, so a request can't slow a kart that already rises faster.
        d.vertSpeed = std::max(d.vertSpeed, d.jumpRequest == High ? speed : speed / 2);
        d.jumpRequest = 0;
    }
    const NavPath* const path = Globals().navHeader[d.navPath];
    if (s.jump < 0 || !path) return;
    const bool boss = (Game().gameMode & GameMode::BossRace) && Globals().characterIds[d.driverId & 7] == num(CharacterId::Zyrox);
    // A kart that is too slow passes the jump without the set speeds, except this boss, who takes
    // it at any speed.
    if (!boss && d.pathSpeed < RunUp) return;
    d.pathSpeed = path->jumpForward[s.jump];
    d.vertSpeed = path->jumpVertical[s.jump];
    if (!boss) return;
    // A spin must not go on during the boss's jump, so the reaction ends here.
    endReaction(d);
    d.spinAngle = d.steerOffset = 0;
}
