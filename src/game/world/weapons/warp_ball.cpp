/*
 * Drives the warp ball through its life: WarpBall_Launch creates it at the owner's position,
 * WarpBall_Update moves it once a frame, and WarpBall_End swaps in a short shrinking animation.
 * The ball first steers to a checkpoint ahead, then slides along the path from point to point, and
 * steers again once its target is near. BallFlag::Started and BallFlag::Homes select steering, and
 * are not set together. fromPoint and toPoint are kept current even off the path, because joinPath
 * resumes from them. The target must be set before the points, since the way at a fork depends on
 * it.
 */
#include "game/world/weapons/warp_ball.h"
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
#include "game/engine/rumble.h"
#include "game/engine/scratchpad.h"
#include "game/engine/sound/object_sound.h"
#include "game/engine/sound/sound.h"
#include "game/engine/sound/voice_request.h"
#include "game/engine/transform.h"
#include "game/world/collision/coll.h"
#include "game/world/kart/kart_fruit.h"
#include "game/world/kart/kart_turbo.h"
#include "game/world/race/checkpoints.h"
#include "game/world/weapons/hits.h"
#include "game/world/weapons/weapon_birth.h"
#include "game/world/weapons/weapon_objects.h"
#include "game/world/weapons/weapon_particles.h"
#include "game/world/weapons/weapon_targets.h"

using namespace ids;

namespace {
constexpr i32 Speed = 112;  // world units in 1/30 s
constexpr u8 NoPoint = 255;

std::span<const Checkpoint> track() { return Track_Checkpoints(Game().level); }
const Checkpoint* pointAt(u32 number) { return number < track().size() ? &track()[number] : nullptr; }

WarpBall& ballOf(Thread* thread) { return *Thread_Object<WarpBall>(thread); }
// 32 ticks make 1/30 s: a step of 112 is 112 units at 32 ticks and 56 at 16.
i32 byTicks(i32 step) { return step * Game().frameTicks / 32; }
// For WarpBall::fromPoint and WarpBall::toPoint, which aren't pointers to const.
Checkpoint* mutablePoint(const Checkpoint* point) { return const_cast<Checkpoint*>(point); }

// The ball's target must be current, as it picks the branch at a fork. A null point clears both
// ends of the way but leaves pathIndex as it was, and still counts in pointsPassed, which isLost
// reads.
void goOnFrom(WarpBall& ball, const Checkpoint* point) {
    ball.fromPoint = mutablePoint(point);
    ball.toPoint = mutablePoint(point ? WarpBall_NextPoint(*point, ball.chase.target) : nullptr);
    if (point) ball.pathIndex = u8(point - track().data());
    ++ball.pointsPassed;
}

bool hasWay(const WarpBall& ball) { return ball.fromPoint && ball.toPoint; }

i32 wayLength(const WarpBall& ball) {
    const SVec3 &from = ball.fromPoint->position, &to = ball.toPoint->position;
    const i32 x = to.x - from.x, y = to.y - from.y, z = to.z - from.z;
    // At least 1, since the callers divide by it and two points may coincide.
    return std::max(i32(Math_SquareRoot(u32(x * x + y * y + z * z))), 1);
}

// How far a place lies along the way between the ball's two points; below 0 before the first one.
i32 wayTo(const WarpBall& ball, const LVec3& place) {
    const SVec3 &from = ball.fromPoint->position, &to = ball.toPoint->position;
    // Projection onto the way. From (0, 0, 0) to (300, 0, 400) the length is 500, and a place at
    // (300, 0, 0) gives 90000 / 500 = 180.
    const i64 x = i64(to.x - from.x) * (place.x - from.x), y = i64(to.y - from.y) * (place.y - from.y), z = i64(to.z - from.z) * (place.z - from.z);
    return i32((x + y + z) / wayLength(ball));
}

bool isPastNextPoint(const WarpBall& ball, const LVec3& at) { return hasWay(ball) && wayTo(ball, at) >= wayLength(ball); }

// A ball that has left the path, too, knows beside which part of the path it is, since it goes on from there after a hit.
void keepPlaceOnPath(WarpBall& ball, const LVec3& at) {
    // The bound stops the loop after as many steps as the track has points, so a circular path
    // can't hold it forever.
    for (std::size_t i = 0; i < track().size() && isPastNextPoint(ball, at); ++i) goOnFrom(ball, ball.toPoint);
}

LVec3 placeOnPath(const WarpBall& ball) {
    const SVec3 &from = ball.fromPoint->position, &to = ball.toPoint->position;
    const i32 length = wayLength(ball);
    const auto between = [&](i32 a, i32 b) { return a + (b - a) * ball.pathOffset / length; };
    return {between(from.x, to.x), between(from.y, to.y), between(from.z, to.z)};
}

// Set as thread->destroy, so the ball counts as out until its thread ends, the shrinking animation
// included.
void endBall(Thread* thread) {
    WarpBall& ball = ballOf(thread);
    Sound_StopHandleSlot(&ball.chase.soundHandle);
    Weapon_ForgetChaser(thread);
    Game().gameMode &= ~GameMode::WarpBallOut;
    Effect_ReleaseInstances(thread);
}

void dropTrail(WarpBall& ball) {
    if (ball.trailParticle) ball.trailParticle->flags |= ParticleFlag::DieNow;
    ball.trailParticle = nullptr;
}

struct Pose {
    i16 x, y, z, rise;
};
// One row for each 1/30 s: three scales, with 4096 as full size, and an offset from the height at
// which the ball ended. The second row doubles the vertical scale, and the last leaves about a
// tenth of it.
constexpr auto Ending = Table_Of<Pose>(
    {{4505, 5120, 4096, -64}, {5226, 8192, 4096, -256}, {5600, 5501, 4096, -87}, {5272, 3183, 4096, 57}, {4242, 1411, 3337, 167}, {2878, 437, 1668, 228}});

void shrinkAway(Thread* thread) {
    WarpBall& ball = ballOf(thread);
    if (fps60Mode && (Game().frameCount & 1)) return;
    if (ball.endStep >= i16(std::size(Ending))) {
        thread->flags |= ThreadFlag::Dead;
        return;
    }
    const Pose& pose = Ending[ball.endStep++];
    Instance& instance = *thread->instance;
    instance.scale[0] = pose.x, instance.scale[1] = pose.y, instance.scale[2] = pose.z;
    instance.matrix.t.y = ball.endHeight + pose.rise;
}

void aimAt(Thread* thread, WarpBall& ball, Driver* target) {
    Weapon_ForgetChaser(thread);
    ball.chase.target = target;
    ball.flags |= BallFlag::NewTarget;
    if (target && !target->incomingTracker) target->incomingTracker = thread;
}

void joinPath(WarpBall& ball, const LVec3& at) {
    ball.flags = i16((ball.flags & ~(BallFlag::Homes | BallFlag::Started)) | BallFlag::OnPath);
    goOnFrom(ball, ball.fromPoint);  // where the path forks, the way depends on the target, which may be a new one
    keepPlaceOnPath(ball, at);
    if (!hasWay(ball)) return;
    ball.pathOffset = Math_Clamp(wayTo(ball, at), 0, wayLength(ball));
    const LVec3 path = placeOnPath(ball);
    // The ball keeps its distance from the path instead of jumping onto it, and followPath lets
    // that distance fade.
    ball.asideX = i16(Math_Clamp(at.x - path.x, -0x7FFF, 0x7FFF));
    ball.asideZ = i16(Math_Clamp(at.z - path.z, -0x7FFF, 0x7FFF));
}

void homeWhenNear(WarpBall& ball) {
    constexpr int Steps = 3;
    const Driver* const target = ball.chase.target;
    if (!target || (ball.flags & BallFlag::Homes)) return;
    // Walks back from the target's last checkpoint by up to three steps, along the usual road and
    // also along the other one where two roads meet. If the points run 17, 18, 19, 20 and the
    // target was last at 20, a ball at any of these four starts to home.
    u8 main = target->lastCheckpoint, side = main;
    for (int i = 0; i <= Steps; ++i) {
        if (ball.pathIndex == main || ball.pathIndex == side) {
            ball.flags = i16((ball.flags & ~BallFlag::Started) | BallFlag::Homes);
            return;
        }
        const Checkpoint *const a = pointAt(main), *const b = pointAt(side);
        if (!a || !b) return;
        main = a->previous;
        side = b->otherPrevious != NoPoint ? b->otherPrevious : b->previous;
    }
}

// Moves the ball towards its target, or towards the path's next point. Returns the height of that place.
i32 steer(WarpBall& ball, LVec3& at) {
    constexpr i32 Reached = 0x3FFF, Far = 0x8FFFF, Gentle = 256, Sharp = 1024, AtStart = 64;
    const bool homes = ball.flags & BallFlag::Homes;
    if (!homes && !ball.toPoint) return at.y;  // the path has an end, and the ball ends, too
    const Checkpoint* const next = ball.toPoint;
    const LVec3 goal = homes ? ball.chase.target->kartInstance->matrix.t : LVec3{next->position.x, next->position.y, next->position.z};
    const i32 x = goal.x - at.x, z = goal.z - at.z, distance = x * x + z * z, step = byTicks(Speed);
    // The distance is squared here. At 512 units it is 262144, which gives 1024 - 512 = 512, an
    // eighth of a turn; from about 627 units on, the rate stays at 256.
    const i32 rate = ball.startCount ? AtStart : distance > Far ? Gentle : std::max(Sharp - distance / 512, Gentle);
    ball.heading = i16(Angle_StepToward(ball.heading, Math_Atan2(x, z), rate) & 4095);
    const SinCos way = Math_SinCos(ball.heading);
    // A sine of 4096 stands for 1, and 4096 * 7 / 256 = 112, so this is Speed split over the two
    // axes.
    ball.speed.x = i16(way.sine * 7 >> 8);
    ball.speed.z = i16(way.cosine * 7 >> 8);
    if (homes) {
        ball.chase.distanceToTarget = distance;
        const bool isBelow = distance < step * step;  // the target is in the air, and the ball waits for it on the ground
        at = isBelow ? LVec3{goal.x, at.y, goal.z} : LVec3{at.x + byTicks(ball.speed.x), at.y, at.z + byTicks(ball.speed.z)};
        keepPlaceOnPath(ball, at);
        return goal.y;
    }
    at = {at.x + byTicks(ball.speed.x), at.y, at.z + byTicks(ball.speed.z)};
    // Within 128 units of the point, or past it, the path takes over. Without the second test, a
    // ball that misses the point could circle round it.
    if (distance > Reached && !isPastNextPoint(ball, at)) return goal.y;
    ball.flags |= BallFlag::ReachedPath;
    joinPath(ball, at);
    return goal.y;
}

// Returns the path's height.
i32 followPath(WarpBall& ball, LVec3& at) {
    ball.pathOffset += byTicks(Speed);
    // The ball can pass more than one point in a frame, so the surplus carries over: 90 + 112 =
    // 202 on a way of 100 leaves 102 for the next one.
    for (std::size_t i = 0; i < track().size() && hasWay(ball) && ball.pathOffset >= wayLength(ball); ++i) {
        ball.pathOffset -= wayLength(ball);
        goOnFrom(ball, ball.toPoint);
    }
    if (!hasWay(ball)) return at.y;
    const LVec3 path = placeOnPath(ball);
    const SVec3 &from = ball.fromPoint->position, &to = ball.toPoint->position;
    ball.heading = i16(Math_Atan2(to.x - from.x, to.z - from.z) & 4095);
    // With 32 ticks the distance from the path shrinks by an eighth per frame: 80, 70, 62.
    ball.asideX = i16(ball.asideX - byTicks(ball.asideX) / 8);
    ball.asideZ = i16(ball.asideZ - byTicks(ball.asideZ) / 8);
    at = {path.x + ball.asideX, at.y, path.z + ball.asideZ};
    return path.y;
}

// True: the ball has come round without finding its target, or the path has an end.
bool isLost(const WarpBall& ball) {
    // With 40 points, a ball with a target ends when its count reaches 81, and one without a
    // target at 41.
    const i32 laps = ball.chase.target ? 2 : 1;
    return !hasWay(ball) || ball.pointsPassed > laps * i32(track().size());
}

bool isWallBetween(const LVec3& from, const LVec3& to) {
    constexpr i32 OverKerbs = 48;
    CollQuery& query = Scratch().collision.query;
    query = {};
    query.mesh = Coll_LevelMesh();
    query.searchFlags = u16(Coll_FineForPlayers());
    query.stepLimit = QuadFlag::Wall;
    query.excludeMask = QueryMask::Exclude;
    Coll_StartSphereQuery({i16(to.x), i16(to.y + OverKerbs), i16(to.z)}, {i16(from.x), i16(from.y + OverKerbs), i16(from.z)}, query, 0);
    return query.quadHits;
}

// Keeps the ball on the ground, and lets the ball fall where the ground drops. goalHeight: of the path or the target; counts where no ground is near
void rollOverGround(WarpBall& ball, LVec3& at, i32 goalHeight) {
    constexpr i32 Gravity = 32, Fastest = 128;
    const CollQuery& query = Coll_SearchColumn(at, {.above = 128, .below = 512});
    // Where the search finds no ground, the goal's height stands in for the floor, and the ball
    // climbs to it by at most 128 units in 1/30 s.
    const i32 floor = query.quadHits ? i32(query.hitPoint.y) : std::min(goalHeight, at.y + byTicks(Fastest));
    const i32 before = at.y, ticks = std::max(Game().frameTicks, 1);
    const i32 fall = Math_Clamp(ball.speed.y - byTicks(Gravity), -Fastest, 0);
    at.y = std::max(floor, before + byTicks(fall));
    // The speed is taken from the real movement, so it goes back to 0 on level ground. Over a drop
    // of 100 units at 32 ticks, the ball falls 32, then 64, then the last 4.
    ball.speed.y = i16(std::min((at.y - before) * 32 / ticks, 0));
}

bool isOverGround(const LVec3& at) {
    SVec3 ground{i16(at.x), i16(at.y), i16(at.z)};
    return Coll_FindGroundBelow(ground);
}

void moveTrail(WarpBall& ball, const LVec3& at) {
    Particle* const trail = ball.trailParticle;
    if (!trail) return;
    trail->axis[ParticleAxes::X].value = at.x << 8;
    trail->axis[ParticleAxes::Y].value = at.y << 8;
    trail->axis[ParticleAxes::Z].value = at.z << 8;
}

// The ball ignores an owner who doesn't lead the race, and karts in WarpBall::hitSet that aren't its target.
Driver* kartInReach(const Thread* thread, const WarpBall& ball) {
    // This is 192 units, squared. The first kart in the order of Game().drivers is returned, not
    // the nearest.
    constexpr i64 Reach = 0x9000;
    const LVec3& at = thread->instance->matrix.t;
    for (Driver* const driver : Game().drivers) {
        if (!driver || !driver->kartInstance || driver->kartState == KartState::MaskGrabbed) continue;
        const bool own = driver == ball.chase.owner.get(), passed = ball.hitSet >> driver->driverId & 1;
        // Once startCount has run out, the owner counts only as the leader, and hit then ends the
        // ball without harm to the owner.
        if (own ? ball.startCount > 0 || driver->rank != 0 : passed && driver != ball.chase.target.get()) continue;
        const LVec3& kart = driver->kartInstance->matrix.t;
        const i64 x = kart.x - at.x, y = kart.y - at.y, z = kart.z - at.z;
        if (x * x + y * y + z * z < Reach) return driver;
    }
    return nullptr;
}

// Null: no kart ahead is left that the ball hasn't hit. `Weapon_FindTarget` then returns the best-placed kart, even if the ball has just hit it.
Driver* nextTarget(const WarpBall& ball) {
    Driver* const next = Weapon_FindTarget(ball, ball.chase.owner);
    return next && !(ball.hitSet >> next->driverId & 1) ? next : nullptr;
}

// False: the ball ends.
bool hit(Thread* thread, WarpBall& ball, Driver& kart) {
    constexpr i16 Shake = 30;
    if (&kart == ball.chase.owner.get()) return false;  // the ball ends without hitting its owner
    Kart_ApplyHit(&kart, HitKind::BlownUp, ball.chase.owner, HitReason::Other);
    kart.hitShake = Shake;
    ball.flags |= BallFlag::HasHit;
    const bool wasTarget = &kart == ball.chase.target.get();
    // The leader stops any ball, and the target stops one that isn't juiced. Another kart that was
    // merely in the way doesn't.
    if (kart.rank == 0 || (wasTarget && !(ball.flags & BallFlag::Juiced))) return false;
    // Marks the kart and everyone behind it, so that the ball looks further ahead for its next
    // target. A hit on rank 3 rules out ranks 3 and up; rank 0 is the leader.
    for (const Driver* const other : Game().drivers)
        if (other && other->rank >= kart.rank) ball.hitSet |= u8(1 << other->driverId);
    if (!wasTarget) return true;
    aimAt(thread, ball, nextTarget(ball));
    if (ball.chase.target) joinPath(ball, thread->instance->matrix.t);
    return ball.chase.target;
}

void touchMine(Thread* thread) {
    constexpr u32 Reach = 9216;
    Instance* const mine = Thread_FindInstanceInRange(thread->instance, Game().threadBuckets[Bucket::Mine].first, Reach);
    if (Thread* const other = mine ? mine->thread.get() : nullptr; other && other->touch) other->touch(other, thread, nullptr);
}

bool isAway(const Driver* target) { return target && (target->kartState == KartState::MaskGrabbed || !target->kartInstance); }

// The ball waits, since its target can't be hit at present and there was no other target.
void shakeInPlace(Thread* thread) {
    constexpr i16 Longest = 120;
    WarpBall& ball = ballOf(thread);
    LVec3& at = thread->instance->matrix.t;
    Anim_Loop(*thread->instance);
    // Turning the speed round in each frame moves the ball one step out and one step back. It
    // needs no repair afterwards: steer sets x and z anew, and rollOverGround clamps y to 0 or
    // less.
    ball.speed = {i16(-ball.speed.x), i16(-ball.speed.y), i16(-ball.speed.z)};
    at = {at.x + byTicks(ball.speed.x), at.y + byTicks(ball.speed.y), at.z + byTicks(ball.speed.z)};
    moveTrail(ball, at);
    if (!ball.chase.target || ++ball.endStep > frames(Longest)) return WarpBall_End(thread);
    if (isAway(ball.chase.target)) return;
    ball.endStep = 0;
    Thread_SetUpdate(thread, callback<WarpBall_Update>);
}

void placeOnWay(Thread* thread, WarpBall& ball, Driver& d) {
    const Checkpoint* const point = pointAt(d.lastCheckpoint);
    ball.heading = i16(d.headingYaw & 4095);
    const auto& m = d.kartInstance->matrix.m;
    ball.speed = {i16(m[0][2] * 7 >> 8), 0, i16(m[2][2] * 7 >> 8)};
    // A leader's ball has no target, and runs along the path until isLost ends it or it meets a
    // kart.
    aimAt(thread, ball, d.rank == 0 ? nullptr : Weapon_FindTarget(ball, &d));
    goOnFrom(ball, point ? point : track().data());
    // the next point may be right beside the kart, so the ball first flies to the point after that
    if (const Checkpoint* const next = ball.toPoint; next && next->next != NoPoint) {
        const Checkpoint* const second = WarpBall_NextPoint(*next, ball.chase.target);
        // fromPoint stays at the kart's own checkpoint; joinPath later works out toPoint afresh
        // from there and walks forward to the ball's place.
        if (second) ball.toPoint = mutablePoint(second);
    }
}
}  // namespace

const Checkpoint* WarpBall_NextPoint(const Checkpoint& point, const Driver* driver) {
    const Checkpoint* const usual = pointAt(point.next);
    if (!driver || point.otherNext == NoPoint) return usual;
    const Checkpoint* const side = pointAt(point.otherNext);
    u32 steps = 0;  // a damaged side road may never meet the main road
    // Follows the side road from the fork to the point where it meets another road, which has
    // otherPrevious set. If a fork leads to 11 and to the side points 30, 31, 32, a driver last
    // seen at 31 gives 30, and one at 12 gives 11.
    for (const Checkpoint* at = side; at && at->otherPrevious == NoPoint && steps < track().size(); at = pointAt(at->next), ++steps)
        if (at - track().data() == driver->lastCheckpoint) return side;
    return usual;
}

bool WarpBall_CanRun() { return track().size() > 2 && !(Game().gameMode & (GameMode::Battle | GameMode::Crystal)); }

void WarpBall_Launch(Driver& d) {
    constexpr i16 OwnerSpared = 10;
    constexpr i8 TrailDepth = -6;
    GameState& game = Game();
    Pad_SetRumbleA(d, 8, 0);
    Pad_SetRumbleB(d, 8, 127);
    Instance* const instance =
        Effect_Birth({Model::WarpBall, "warpball", ThreadFlag::MediumStack, Bucket::Tracking, callback<WarpBall_Update>, sizeof(WarpBall), nullptr});
    if (!instance) {
        game.gameMode &= ~GameMode::WarpBallOut;
        return;
    }
    game.gameMode |= GameMode::WarpBallOut;
    Thread* const thread = instance->thread;
    thread->destroy = callback<endBall>;
    instance->matrix = {{{4096, 0, 0}, {0, 4096, 0}, {0, 0, 4096}}, 0, {d.position.x >> 8, d.position.y >> 8, d.position.z >> 8}};
    Sound_PlayAtInstance(Sound::WarpBallLaunch, *instance);
    if (Kart_IsHuman(d)) VoiceLine_RequestForDriver(ids::VoiceLine::UsesWarpBall, &d, VoiceLineEveryone);

    WarpBall& ball = ballOf(thread);
    ball.chase.owner = &d;
    ball.chase.ownerInstance = d.kartInstance;
    ball.flags = i16(BallFlag::Started | (Kart_IsJuiced(d) ? BallFlag::Juiced : 0));
    ball.hitSet = u8(1 << d.driverId);
    ball.startCount = frames(OwnerSpared);
    placeOnWay(thread, ball, d);
    const ParticlesOfThisFrame always;
    ball.trailParticle = Particle_BirthAt(WeaponParticles::BallTrail, instance->matrix.t);
    if (ball.trailParticle) ball.trailParticle->depthBias = TrailDepth;
}

void WarpBall_Update(Thread* thread) {
    WarpBall& ball = ballOf(thread);
    Instance& instance = *thread->instance;
    Anim_Loop(instance);
    Sound_UpdateAtInstance(&ball.chase.soundHandle, Sound::WarpBallFly, instance);
    if ((ball.flags & BallFlag::Homes) && isAway(ball.chase.target)) {
        Driver* const other = Weapon_FindTarget(ball, ball.chase.owner);
        // Homes stays set during the wait, so the ball goes on chasing as soon as the target is
        // back.
        if (!other) return Thread_SwitchUpdate(thread, callback<shakeInPlace>);
        aimAt(thread, ball, other);
        joinPath(ball, instance.matrix.t);
    }
    homeWhenNear(ball);
    // Homes without a target leads to followPath, since steer reads the target's kart.
    const bool steers = (ball.flags & BallFlag::Started) || (ball.chase.target && (ball.flags & BallFlag::Homes));
    LVec3& at = instance.matrix.t;
    const LVec3 before = at;
    // The last argument is worked out before the call: it moves x and z through `at`, and the
    // ground is then searched at the new place.
    rollOverGround(ball, at, steers ? steer(ball, at) : followPath(ball, at));
    // On the path, walls and missing ground don't end the ball; the checkpoints lead it.
    if (isLost(ball) || (steers && (isWallBetween(before, at) || !isOverGround(at)))) return WarpBall_End(thread);
    moveTrail(ball, at);
    if (Driver* const kart = kartInReach(thread, ball)) {
        if (!hit(thread, ball, *kart)) {
            // This comes before WarpBall_End, which doesn't return from an update.
            ball.chase.owner->lastBomb = nullptr;
            return WarpBall_End(thread);
        }
    } else {
        touchMine(thread);
    }
    if (ball.startCount > 0) --ball.startCount;
}

void WarpBall_End(Thread* thread) {
    WarpBall& ball = ballOf(thread);
    ball.endHeight = thread->instance->matrix.t.y;
    // shakeInPlace counts its wait in endStep, and shrinkAway needs it as an index into Ending
    // that starts at 0.
    ball.endStep = 0;
    dropTrail(ball);
    Sound_PlayAtInstance(Sound::WeaponEnd, *thread->instance);
    Sound_StopHandleSlot(&ball.chase.soundHandle);
    Thread_SwitchUpdate(thread, callback<shrinkAway>);
}
