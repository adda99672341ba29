/*
 * Handles what a kart touches: the ground and other karts. Kart_CollideWithKarts first turns the
 * contact data in Driver into ground flags, boosts and a push out of the surface, then looks for
 * the nearest kart. Kart_ResolveContact shares speed and overlap by mass, and derives sounds, hits
 * and the passing of a TNT crate from the same contact. Hits are only stored here, and
 * Kart_DriverStep applies them. Computer karts follow a lane, so bumps reach them through pushVel
 * and pushOffset instead of velocity.
 */
#include "game/world/kart/kart_contact.h"
#include "core/ids/game_mode.h"
#include "core/ids/geometry.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/sound.h"
#include "game/engine/controller.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/rumble.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/voice_request.h"
#include "game/engine/surface.h"
#include "game/engine/transform.h"
#include "game/world/hazards/level_zones.h"
#include "game/world/kart/kart_motion.h"
#include "game/world/kart/kart_turbo.h"
#include "game/world/race/cheats.h"
#include "game/world/weapons/tnt_on_head.h"
#include <cstdlib>

namespace {
using namespace ids;

constexpr i32 One = 4096;
// bits of Driver::collisionFlags. SurfaceContact: the last contact was with the level, not with an object
constexpr u32 SurfaceContact = 2, FloorContact = 8;
// Example: with 16 ticks in a frame, 48 falls to 32, 16 and 0, so the kart counts as airborne in
// the third frame without contact.
constexpr u8 GroundHold = 48;          // ticks for which a kart that rolls off the ground still counts as on the ground
constexpr i32 ContactDistance = 64;    // world units; two karts touch if their middles are nearer than this
constexpr i32 SearchedDistance = 240;  // larger than ContactDistance, since instances may be a frame behind their karts
// LandingSpeed: about that of a hop on level ground; HardLanding: hops end more slowly, even downhill, but long flights over ramps don't
constexpr i32 LandingSpeed = -4096, HardLanding = -8400;
constexpr i32 HighestBump = 12800;
constexpr i32 LeastImpact = 512, LoudImpact = 6399;
constexpr i32 BumpPause = 2;  // in 1/30 s; contacts within this time are part of the last bump

void tiltBody(Driver& d, const SVec3& wanted) {
    constexpr i32 Step = 480;  // largest change of each part of upVector in 1/30 s
    SVec3& up = d.upVector;
    const i32 step = Kart_PerFrame(Step);
    up = {i16(Math_StepToward(wanted.x, up.x, step)), i16(Math_StepToward(wanted.y, up.y, step)), i16(Math_StepToward(wanted.z, up.z, step))};
    // A vector without length can't be scaled to a direction, so the kart is set upright.
    if (!Vec_Normalize(up)) up = {0, One, 0};
}

void squeeze(Driver& d) {
    constexpr i16 Squashed = 5;
    Kart_PlaySound(d, Sound::BodySquash);
    Instance* const kart = d.kartInstance;
    // Models without this animation are left alone. Kart_UpdateSteerAnimation plays it to its end
    // and then returns to the steering.
    if (kart && Instance_GetAnimFrameCount(kart, Squashed) > 0) kart->animIndex = Squashed, kart->animFrame = 0;
}

// fallSpeed is negative on the way down: -3000 only sets the flag and the timer, -5000 adds sound
// and rumble, and -9000 squeezes the kart as well.
void land(Driver& d, i32 fallSpeed) {
    d.kartFlags |= KartFlag::JustLanded;
    d.jumpTimer = 0;
    if (fallSpeed > LandingSpeed) return;
    Kart_PlaySound(d, Sound::Land);
    Pad_SetRumbleB(d, 4, 160);
    if (fallSpeed < HardLanding) squeeze(d);
}

// The three flags are rebuilt in each call, so `before` has to be read first, and JustLanded lasts
// until the next call. While the latch runs without contact, the kart keeps its tilt; in the air
// it turns upright.
void updateGround(Driver& d, i32 fallSpeed) {
    const bool touches = d.collisionFlags & FloorContact, before = d.kartFlags & KartFlag::OnGround;
    d.groundLatch = touches ? GroundHold : u8(std::max(d.groundLatch - Game().frameTicks, 0));
    d.kartFlags &= ~(KartFlag::JustLanded | KartFlag::OnGround | KartFlag::Airborne);
    d.kartFlags |= d.groundLatch ? KartFlag::OnGround : KartFlag::Airborne;
    if (d.groundLatch && !before) land(d, fallSpeed);
    tiltBody(d, touches ? d.groundNormal : d.groundLatch ? d.upVector : SVec3{0, One, 0});
}

void driveOver(Driver& d) {
    const u32 touched = d.collisionResult;
    const auto boost = [&d](const Boost& pad) { Kart_AddTurbo(&d, pad.ticks, TurboFlag::UpToAmount | TurboFlag::Ground, pad.fireLevel); };
    // Elsewhere, in battles, in the hub or with the cheat, a plain pad gives the boost of a super
    // pad.
    const bool plainTrack = !(Game().gameMode & (GameMode::Battle | GameMode::Hub)) && !Cheats_IsOn(GameMode2::CheatSuperTurboPads);
    if (touched & TerrainFlag::SuperTurbo) boost(SuperPadBoost);
    if (touched & TerrainFlag::Turbo) boost(plainTrack ? PadBoost : SuperPadBoost);
    if (touched & TerrainFlag::Wall) d.kartFlags |= KartFlag::OnWall;

    // `terrain` may be null; then the kart has no echo, and only the touched surfaces can split it
    // at the water.
    const u32 ground = d.terrain ? d.terrain->flags : 0;
    d.kartFlags = ground & TerrainFlag::Echo ? d.kartFlags | KartFlag::Echo : d.kartFlags & ~KartFlag::Echo;
    if (Game().level && (Game().level->flags & LevelFlag::Water)) Kart_EnterCrossedGate(d);
    if (Instance* const kart = d.kartInstance) {
        if ((ground | touched) & TerrainFlag::WaterSplit)
            kart->flags |= InstanceFlag::WaterSplit, kart->splitHeight = 0;
        else
            kart->flags &= ~InstanceFlag::WaterSplit;
    }
}

void leaveSurface(Driver& d) {
    // Slack: depth in world units up to which a kart may stay in the ground; Return: speed out of the surface for each world unit of depth
    constexpr i32 Slack = 4, Return = 64;
    if (!(d.collisionFlags & SurfaceContact)) return;
    const SVec3 &n = d.hitNormal, &at = d.hitPoint;
    // Signed distance to the surface's plane, times 4096; negative means inside. Slack counts
    // along y, so it works on floors but not on upright walls. Example: on level ground, a kart 6
    // units below hitPoint gets -2 * 4096, which gives a speed of 2 * 64 = 128 before the scaling
    // to the frame rate.
    const i64 depth = i64(n.x) * ((d.position.x >> 8) - at.x) + i64(n.y) * ((d.position.y >> 8) + Slack - at.y) + i64(n.z) * ((d.position.z >> 8) - at.z);
    if (depth >= 0) return;
    const i32 speed = Kart_PerFrame(i32(-depth / One) * Return);
    d.velocity = {d.velocity.x + n.x * speed / One, d.velocity.y + n.y * speed / One, d.velocity.z + n.z * speed / One};
}

// `query` keeps the best find between calls, so the karts of several lists compete for one place.
void findNearest(Thread* first, const Thread* self, NearestQuery& query) {
    for (Thread* t = first; t; t = t->sibling)
        if (t != self && !(t->flags & (ThreadFlag::NoContact | ThreadFlag::Dead)) && t->instance && t->object) Thread_NearestTest(t, query);
}

SVec3 normalBetween(const LVec3& a, const LVec3& b, i32& distance) {  // a, b: in 256ths of a world unit; distance: in world units
    const LVec3 way{(b.x - a.x) >> 8, (b.y - a.y) >> 8, (b.z - a.z) >> 8};
    distance = Math_LengthFixed(way.x, way.y, way.z);
    // Karts in the same place have no direction between them. A fixed one avoids the division by
    // zero and still drives them apart.
    if (!distance) return {0, 0, One};
    return {i16(way.x * One / distance), i16(way.y * One / distance), i16(way.z * One / distance)};
}

bool isRobot(const Driver& d) { return d.kartFlags & KartFlag::ComputerDriven; }

// Contacts change a computer kart's `pushVel`, since its `velocity` follows the lane.
LVec3 velocityOf(const Driver& d) {
    if (!isRobot(d)) return d.velocity;
    return {d.velocity.x + d.pushVel.x, d.velocity.y + d.pushVel.y, d.velocity.z + d.pushVel.z};
}
// part / whole is the kart's share of the change, and a negative part turns the change round. The
// product of speed and mass may exceed 32 bits, hence i64.
void accelerate(Driver& d, const LVec3& change, i32 part, i32 whole) {
    LVec3& velocity = isRobot(d) ? d.pushVel : d.velocity;
    const auto share = [&](i32 value) { return i32(i64(value) * part / whole); };
    velocity = {velocity.x + share(change.x), velocity.y + share(change.y), velocity.z + share(change.z)};
}

// The normal is in 4096ths, so n * distance / 16 is a way in 256ths of a world unit: 4096 * 10 /
// 16 = 2560, ten units. A negative distance pushes against the normal. Upward, a player's kart
// gets only a quarter, and a computer kart stays on the plane of its lane.
void pushAway(Driver& d, const SVec3& normal, i32 distance) {  // distance: in world units
    const auto part = [distance](i16 n) { return Math_Clamp(n * distance / 16, -0x7FFF, 0x7FFF); };
    if (isRobot(d)) {
        Kart_ProjectOnPathPlane(d, {d.position.x + part(normal.x), d.position.y, d.position.z + part(normal.z)});
        return;
    }
    d.externalPush = {i16(part(normal.x)), i16(part(normal.y) / 4), i16(part(normal.z))};
}

// Impact 513 gives 15 + 63 = 78, and 6399 gives 254. With the limits in soundBump, 3267 is the
// first medium bump and 5267 the first hard one.
i32 bumpVolume(i32 impact) { return impact > LoudImpact ? 255 : impact * 192 / (LoudImpact + 1) + 63; }

void feelBump(Driver& d) {
    Pad_SetRumbleA(d, 8, 0);
    Pad_SetRumbleB(d, 8, 127);
    d.kartFlags |= KartFlag::Touched;
    Pad_SetWheelForce(d, (d.steerInput > 0 ? WheelPullB : WheelPullA) + 9, 96);
}

void soundBump(const Driver& a, const Thread& threadA, const Driver& b, const Thread& threadB, i32 impact) {
    const bool human = threadA.modelIndex == Model::PlayerKart || threadB.modelIndex == Model::PlayerKart;
    const auto spared = [](const Driver& d) { return d.kartState == KartState::Blasted || d.invulnerableTicks > 0; };
    if (!human || spared(a) || spared(b)) return;
    constexpr i32 Hard = 220, Soft = 160;
    const i32 volume = bumpVolume(impact);
    const i32 id = volume > Hard ? Sound::BumpHard : volume <= Soft ? Sound::BumpSoft : Sound::BumpMedium;
    Sound_PlayEffect(id, SoundRetrigger, Sound_Word(volume, 128, 128, a.kartFlags & KartFlag::Echo));
    if (volume > Hard) VoiceLine_RequestForDriver(ids::VoiceLine::Bumps, &a, VoiceLineEveryone);
    // Set only for bumps that are heard, so a contact without a player's kart doesn't start the
    // pause for others.
    Game().race.lastBumpFrame = Globals().frameCounter;
}

// `other` can hit `d` with a mask, or by falling on `d` during a boost. A mask protects `d`. fresh: false if this contact is part of the last bump.
void suffer(Driver& d, Driver& other, bool fresh) {
    // Thus if both karts wear a mask, neither is hit.
    if (d.kartFlags & KartFlag::MaskOn) return;
    const auto wait = [&](i32 kind, i32 reason) {
        // Kart_DriverStep applies the hit and clears the kind. Until then, a further contact can
        // overwrite it.
        d.pendingHitKind = u8(kind);
        d.pendingHitReason = u8(reason);
        d.pendingHitSource = &other;
    };
    if (other.kartFlags & KartFlag::MaskOn) {
        wait(HitKind::SpinOut, HitReason::MaskRam);
        const bool isHitAlready = d.kartState == KartState::Spinning || (d.robotFlags & RobotFlag::HitReaction) || d.invulnerableTicks > 0;
        if (!fresh || isHitAlready) return;  // sound and voice come once for each hit
        Kart_PlaySound(other, Sound::BumpHard);
        VoiceLine_RequestForDriver(ids::VoiceLine::Protected, &d, VoiceLineEveryone);
        return;
    }
    constexpr i32 Above = 24 << 8;
    const bool fallsOnIt = (other.kartFlags & KartFlag::Airborne) && other.vertDrop < LandingSpeed && other.position.y - d.position.y > Above;
    // While effectTimerA runs, shapeBody already shows the kart flat, so it can't be squashed
    // again.
    if (fallsOnIt && (d.kartFlags & KartFlag::OnGround) && other.reserves > 0 && !d.effectTimerA) wait(HitKind::Squished, HitReason::Squash);
}

// Moves the TNT crate on one racer's head to the other racer.
void passCrate(Driver& from, Driver& to) {
    const bool isProtected = (from.kartFlags | to.kartFlags) & KartFlag::MaskOn;
    // `from` must carry a crate when this is called. A racer holds one at most, so a racer who has
    // one can't take another.
    if (to.carriedObject || isProtected) return;
    if (!TntOnHead_ChangeHost(*from.carriedObject, to)) return;  // the crate has only just changed karts
    // Both pointers change together, and only after the crate has accepted its new host, so it
    // never belongs to two racers.
    to.carriedObject = from.carriedObject;
    from.carriedObject = nullptr;
    Kart_PlaySound(to, Sound::BumpHard);
    Kart_PlaySound(to, Sound::WeaponEnd);
}
}  // namespace

// `normal` points from a to b, and `closing` is negative when they approach. Dividing by 3072
// instead of 4096 changes b by 4/3 of `closing`, so a third of the speed remains as a bounce.
// Example along x: a = 3000 and b = 0 give closing = -3000 and b = 4000, so they part at 1000.
// With `separating`, only karts that move apart are changed.
void Kart_ExchangeVelocity(const SVec3& normal, const LVec3& a, LVec3& b, bool separating) {
    const i64 dot = i64(normal.x) * (b.x - a.x) + i64(normal.y) * (b.y - a.y) + i64(normal.z) * (b.z - a.z);
    const i32 closing = i32(dot >> 12);
    if (separating ? closing < 1 : closing >= 0) return;
    constexpr i32 Bounce = 3072;
    const i32 height = b.y;
    b = {b.x - i32(i64(normal.x) * closing / Bounce), b.y - i32(i64(normal.y) * closing / Bounce), b.z - i32(i64(normal.z) * closing / Bounce)};
    // The limit applies only if the contact made b rise faster; otherwise a fast rise from before
    // is kept.
    if (b.y > HighestBump && b.y > height) b.y = HighestBump;
    Game().race.bumpImpact = std::max(Game().race.bumpImpact, std::abs(closing));
}

void Kart_ResolveContact(Driver& kart, Thread* thread, Driver& other, Thread* otherThread) {
    i32 distance;
    const SVec3 normal = normalBetween(kart.position, other.position, distance);
    const i32 overlap = ContactDistance - distance;
    if (overlap <= 0) return;

    // Kart_ExchangeVelocity keeps the largest impact, so the value has to start from 0 for each
    // contact.
    Game().race.bumpImpact = 0;
    const LVec3 a = velocityOf(kart), b = velocityOf(other);
    LVec3 pushed = b;
    Kart_ExchangeVelocity(normal, a, pushed, false);
    // The lower limit of 1 prevents a division by zero for karts without mass.
    const i32 massA = std::max<i32>(kart.stats.mass, 1), massB = std::max<i32>(other.stats.mass, 1), both = massA + massB;
    // What `other` would get from a kart that can't be moved. Each kart takes the share that the
    // other's mass has in the sum, so the lighter one changes more and the total momentum is kept.
    // With equal masses, a change of 4000 becomes -2000 and +2000.
    const LVec3 change{pushed.x - b.x, pushed.y - b.y, pushed.z - b.z};
    accelerate(kart, change, -massB, both);
    accelerate(other, change, massA, both);
    // The overlap is shared in the same way: 10 units between equal karts move each by 5, in
    // opposite directions.
    pushAway(kart, normal, -overlap * massB / both);
    pushAway(other, normal, overlap * massA / both);
    if (isRobot(kart) && isRobot(other)) Kart_SeparateRobotsOnPath(kart, other);

    // Computed before soundBump, which updates lastBumpFrame, since suffer below still needs the
    // old answer.
    const bool fresh = Globals().frameCounter - Game().race.lastBumpFrame > frames(BumpPause);
    const i32 impact = Game().race.bumpImpact;
    if (impact > LeastImpact) {
        if (fresh) soundBump(kart, *thread, other, *otherThread, impact);
        feelBump(kart);
        feelBump(other);
    }
    suffer(other, kart, fresh);
    suffer(kart, other, fresh);
    // Without the `else`, a crate just passed to `other` could come back within the same contact.
    if (kart.carriedObject)
        passCrate(kart, other);
    else if (other.carriedObject)
        passCrate(other, kart);
}

void Kart_CollideWithKarts(Thread* thread, Driver* driver) {
    Driver& d = *driver;
    updateGround(d, d.vertDrop);
    driveOver(d);
    leaveSurface(d);
    // This test comes after the ground, since karts that ignore other karts still land, take
    // boosts and leave surfaces.
    if (thread->flags & ThreadFlag::NoContact) return;

    const auto whole = [](i32 part) { return i16(part >> 8); };
    // The limit is a squared distance. Only the nearest kart of both lists is resolved in a call.
    NearestQuery query{{whole(d.position.x), whole(d.position.y), whole(d.position.z)}, nullptr, SearchedDistance * SearchedDistance, {}};
    findNearest(Game().threadBuckets[Bucket::Player].first, thread, query);
    findNearest(Game().threadBuckets[Bucket::Robot].first, thread, query);
    if (query.best) Kart_ResolveContact(d, thread, *Thread_Object<Driver>(query.best), query.best);
}

// Adds the way to `point` to pushOffset, without its part along the lane's up direction, so a bump
// doesn't lift the kart off a sloping lane. On a level lane, x and z pass unchanged. Several
// pushes add up.
void Kart_ProjectOnPathPlane(Driver& robot, const LVec3& point) {
    SVec3 up{0, One, 0};
    if (const NavFrame* const frame = robot.navFrame) {
        Matrix lane;
        // The factor 16 turns 256ths of a turn into the 4096ths that matrices use. The second
        // column of the rotation is its up direction.
        Matrix_FromAngles(lane, {i16(frame->pitch * 16), i16(frame->yaw * 16), i16(frame->roll * 16)});
        up = {lane.m[0][1], lane.m[1][1], lane.m[2][1]};
    }
    const LVec3 offset{point.x - robot.position.x, point.y - robot.position.y, point.z - robot.position.z};
    const i64 height = (i64(up.x) * offset.x + i64(up.y) * offset.y + i64(up.z) * offset.z) / One;
    robot.pushOffset.x += offset.x - i32(up.x * height / One);
    robot.pushOffset.z += offset.z - i32(up.z * height / One);
    robot.robotFlags |= RobotFlag::Pushed;
}

// Slows down the kart behind if both are on the same lane, so that the karts don't touch again and again.
void Kart_SeparateRobotsOnPath(Driver& a, Driver& b) {
    constexpr i32 Gap = 3000;
    if (!a.navFrame || !b.navFrame || a.navPath != b.navPath) return;
    // On the same navFrame the progress decides who leads, otherwise the rank, where the lower
    // number is ahead.
    const bool together = a.navFrame == b.navFrame, aLeads = together ? a.navProgress >= b.navProgress : a.rank < b.rank;
    Driver &front = aLeads ? a : b, &rear = aLeads ? b : a;
    rear.pathSpeed = std::min(rear.pathSpeed, front.pathSpeed * 3 / 4);
    // Front at 5000 and rear at 4000 put the rear kart at 2000. With the front at 2000 the rear
    // goes to 0 and no further back, so the distance may stay smaller than Gap.
    if (together) rear.navProgress = Math_Clamp(rear.navProgress, 0, std::max(front.navProgress - Gap, 0));
}
