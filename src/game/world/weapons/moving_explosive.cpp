/*
 * Runs bombs, missiles and thrown shields from launch to explosion. MovingExplosive_Fire and
 * MovingExplosive_ThrowShield each create a thread with a MovingExplosive record, and
 * MovingExplosive_Update then steers and moves the shot and looks for boxes, objects, ground,
 * karts and mines, in that order. Later steps use what earlier ones leave behind: touchInstances
 * sets the Blocked flag that meets reads. A shot ends by getting ThreadFlag::Dead, and the destroy
 * callback endShot then takes back what the launch registered, such as the place in
 * race.liveShotCount.
 */
#include "game/world/weapons/moving_explosive.h"
#include "core/ids/geometry.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/sound.h"
#include "game/asks/crates.h"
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
#include "game/world/hazards/platforms.h"
#include "game/world/kart/kart_fruit.h"
#include "game/world/kart/kart_turbo.h"
#include "game/world/weapons/blasts.h"
#include "game/world/weapons/weapon_birth.h"
#include "game/world/weapons/weapon_objects.h"
#include "game/world/weapons/weapon_particles.h"
#include "game/world/weapons/weapon_targets.h"

using namespace ids;

namespace {
constexpr i32 OverGround = 48, SpinStep = 512, DeepestFall = -96;

bool isMissile(const Thread* thread) { return thread->modelIndex == Model::Missile; }
bool isBomb(const Thread* thread) { return thread->modelIndex == Model::Bomb; }
bool turnsFast(const Thread* thread) { return isMissile(thread) || thread->modelIndex == Model::ThrownTimedShield; }

void endShot(Thread* thread) {
    MovingExplosive& shot = *Thread_Object<MovingExplosive>(thread);
    GameState& game = Game();
    // Only MovingExplosive_Fire raises the count, so thrown shields must not lower it. If they
    // did, more than MostShots could fly at once.
    if ((isMissile(thread) || isBomb(thread)) && game.race.liveShotCount > 0) --game.race.liveShotCount;
    Sound_StopHandleSlot(&shot.chase.soundHandle);
    // The owner may have thrown another bomb since, and lastBomb then belongs to that one.
    if (Driver* const owner = shot.chase.owner; owner && owner->lastBomb.get() == thread->instance.get()) owner->lastBomb = nullptr;
    Weapon_ForgetChaser(thread);
    Effect_ReleaseInstances(thread);
}

void touchShot(Thread* thread, Thread*, CollQuery*) {
    // Bombs and shields ignore the touch. A missile dies here without an explosion of its own;
    // when a bomb meets it, the explosion is the bomb's. The Dead test keeps the sound from
    // playing twice.
    if (!isMissile(thread) || (thread->flags & ThreadFlag::Dead)) return;
    Sound_PlayAtInstance(Sound::MissileHit, *thread->instance);
    thread->flags |= ThreadFlag::Dead;
}

MovingExplosive& shotOf(const Instance* instance) { return *Thread_Object<MovingExplosive>(instance->thread); }

Instance* birth(Driver& shooter, const BirthArgs& args, const Matrix& place) {
    Instance* const instance = Effect_Birth(args);
    if (!instance) return nullptr;
    instance->matrix = place;
    // Set before the shot is counted, so that a counted shot has endShot to uncount it.
    instance->thread->destroy = callback<endShot>;
    instance->thread->touch = callback<touchShot>;
    MovingExplosive& shot = shotOf(instance);
    shot.chase.owner = &shooter;
    shot.chase.ownerInstance = shooter.kartInstance;
    shot.heading = i16(shooter.headingYaw & 4095);
    return instance;
}

SVec3 alongKart(const Driver& d, i32 numerator, i32 shift) {
    // The third column of the matrix is the kart's forward direction, with 4096 for 1.0. On level
    // ground 3 >> 7 gives a speed of 96 and 5 >> 8 gives 80, in units per 32 ticks. The height is
    // left at 0, as followGround looks after it.
    const auto& m = d.kartInstance->matrix.m;
    return {i16(m[0][2] * numerator >> shift), 0, i16(m[2][2] * numerator >> shift)};
}

void hear(Thread* thread, MovingExplosive& shot) {
    const i32 sound = isMissile(thread) ? Sound::MissileFly : isBomb(thread) ? Sound::BombRoll : Sound::ShieldFly;
    // The handle stays in the shot from frame to frame, so that endShot can stop the sound.
    Sound_UpdateAtInstance(&shot.chase.soundHandle, sound, *thread->instance);
}

i32 wantedHeading(Thread* thread, MovingExplosive& shot, const Driver& target) {
    constexpr i32 Fooled = 10;
    // The count starts again as long as the flag is seen, so the third of a second runs from the
    // last frame with the flag.
    if (isMissile(thread) && (target.prevFlags & KartFlag::DroppedWeapon)) shot.retargetCount = i16(frames(Fooled));
    if (shot.retargetCount) {  // a target that drops a weapon fools the missile, which flies straight ahead for a moment
        --shot.retargetCount;
        return shot.heading;
    }
    const LVec3 &at = thread->instance->matrix.t, &goal = target.kartInstance->matrix.t;
    const i32 x = goal.x - at.x, z = goal.z - at.z;
    // This is the square of the distance, and it keeps its old value while the missile is fooled.
    shot.chase.distanceToTarget = x * x + z * z;
    // x comes first because heading 0 points along z: steer takes the sine for x and the cosine
    // for z.
    return Math_Atan2(x, z);
}

void steer(Thread* thread, MovingExplosive& shot) {
    Driver* const target = shot.chase.target;
    // A target held by a mask is given up for good, even during steerDelay; the shot then keeps
    // its last velocity.
    if (target && target->kartState == KartState::MaskGrabbed) shot.chase.target = nullptr;
    if (shot.steerDelay) {
        --shot.steerDelay;
        return;
    }
    if (!shot.chase.target) return;
    const bool fast = turnsFast(thread), juiced = shot.flags & ShotFlag::Juiced;
    // Largest turn per call, with 4096 for a full circle: 4 is about a third of a degree, 64 is
    // 5.6 degrees and 128 is 11.25 degrees.
    const i32 rate = !fast ? 4 : juiced ? 128 : 64;
    shot.heading = i16(Angle_StepToward(shot.heading, wantedHeading(thread, shot, *target), rate) & 4095);
    const SinCos way = Math_SinCos(shot.heading);
    // The same fractions as at the launch of a missile, so steering changes its direction but not
    // its speed: 80 plain, 96 juiced.
    const auto speed = [&](i32 part) { return fast && !juiced ? part * 5 >> 8 : part * 3 >> 7; };
    // A backward bomb keeps facing the shooter's way, so only the velocity is turned round.
    const i32 direction = shot.flags & ShotFlag::Backward ? -1 : 1;
    shot.velocity.x = i16(direction * speed(way.sine));
    shot.velocity.z = i16(direction * speed(way.cosine));
    // A bomb's matrix also needs its roll, so turnBomb builds that one after the move.
    if (fast) Matrix_FromAngles(thread->instance->matrix, {0, shot.heading, 0});
}

void turnBomb(Instance& bomb, MovingExplosive& shot) {
    const i32 step = perFrame(SpinStep);
    shot.angles.x = i16((shot.angles.x + (shot.flags & ShotFlag::Backward ? -step : step)) & 4095);
    Matrix_FromAngles(bomb.matrix, {shot.angles.x, shot.heading, 0});
}

void move(Thread* thread, MovingExplosive& shot) {
    Instance& instance = *thread->instance;
    const i32 ticks = Game().frameTicks;
    Anim_Loop(instance);
    if (isMissile(thread) && Game().playerCount == 1) Particle_BirthAt(WeaponParticles::MissileSmoke, instance.matrix.t);
    LVec3& at = instance.matrix.t;
    // Velocity is per 32 ticks: at 16 ticks a frame, a velocity of 96 moves the shot by 48.
    at = {at.x + (shot.velocity.x * ticks >> 5), at.y + (shot.velocity.y * ticks >> 5), at.z + (shot.velocity.z * ticks >> 5)};
    if (isBomb(thread)) turnBomb(instance, shot);
}

CollQuery& queryBelow(const LVec3& at, i32 below, u32 search) {
    return Coll_SearchColumn(at, {.above = 256, .below = below, .blocks = QueryMask::Weapon, .search = search});
}

void touchInstances(Thread* thread, MovingExplosive& shot) {
    CollQuery& query = queryBelow(thread->instance->matrix.t, 64, CollSearch::Instances | CollSearch::FirstInstance);
    const InstanceCollider* const collider = query.hitInstance;
    const InstanceDef* const owner = collider ? collider->owner.get() : nullptr;
    Instance* const touched = owner ? owner->live.get() : nullptr;
    if (!touched) return;
    // The touch handler gets the query, so the shot has to be entered in it before the call.
    query.testModel = thread->modelIndex;
    query.owner = thread;
    Weapon_TouchInstance(touched, &query);
    const bool hasTouch = touched->model && ModelType_For(touched->model->id).touch;
    const bool isGround =
        // from above, a platform counts as ground; from the side, as an obstacle
        Platform_Is(*collider) && thread->instance->matrix.t.y + OverGround >= collider->boxMax.y;
    // An object with a touch handler of its own doesn't stop the shot. Of the shots, meets lets
    // only a bomb explode for this flag.
    if (!hasTouch && !isGround) shot.flags |= ShotFlag::Blocked;
}

void sitOnGround(Thread* thread, MovingExplosive& shot, const CollQuery& query) {
    Instance& instance = *thread->instance;
    // Without this, the fall speed would carry over to the next drop.
    shot.velocity.y = 0;
    if (isMissile(thread)) Matrix_FromUpAndYaw(instance.matrix, query.hitNormal, shot.heading);
    instance.matrix.t.y = query.hitPoint.y + OverGround;
}

// False: there is no ground below the shot.
bool followGround(Thread* thread, MovingExplosive& shot) {
    // Ground within Near holds the shot at OverGround; ground further down, within Deep, makes it
    // fall. With neither, the shot is over a hole and the caller explodes it. The search starts
    // 256 above the shot, so a floor passed in one fall step of at most 96 is still found.
    constexpr i32 Near = 64, Deep = 2304;
    LVec3& at = thread->instance->matrix.t;
    CollQuery& query = queryBelow(at, Near, 0);
    if (query.quadHits && (query.hitQuad->quadFlags & QuadFlag::Bounce)) {
        shot.velocity = {i16(-shot.velocity.x), i16(-shot.velocity.y), i16(-shot.velocity.z)};
        // Goes back by the whole velocity, not by the share of this frame's ticks.
        at = {at.x + shot.velocity.x, at.y + shot.velocity.y, at.z + shot.velocity.z};
        return true;
    }
    if (query.quadHits) {
        sitOnGround(thread, shot, query);
        return true;
    }
    if (!queryBelow(at, Deep, 0).quadHits) return false;
    // At 32 ticks a missile gains 8 per frame and a bomb 4, so from rest they reach DeepestFall
    // after 12 and 24 frames.
    const i32 gravity = Game().frameTicks / (isMissile(thread) ? 4 : 8);
    shot.velocity.y = i16(std::max(shot.velocity.y - gravity, DeepestFall));
    return true;
}

Instance* mineInReach(const Thread* thread, i32 reach) {
    GameState& game = Game();
    Instance* const mine = Thread_FindInstanceInRange(thread->instance, game.threadBuckets[Bucket::Mine].first, u32(reach));
    // Missiles are born into the Tracking bucket, so a bomb can meet a missile in flight, while a
    // missile looks for mines only.
    if (mine || !isBomb(thread)) return mine;
    return Thread_FindInstanceInRange(thread->instance, game.threadBuckets[Bucket::Tracking].first, u32(reach));
}

bool meets(Thread* thread, MovingExplosive& shot) {
    // Both searches are given the square of the reach, 96 units.
    constexpr i32 Reach = 96 * 96;
    constexpr i16 Shake = 30;
    if (Driver* const kart = Weapon_FindDriverNear(*thread->instance, shot.ignoreCount, Reach, shot.chase.owner)) {
        kart->hitShake = Shake;
        if (kart == shot.chase.target.get()) shot.flags |= ShotFlag::ReachedTarget;
        return true;
    }
    const Driver* const owner = shot.chase.owner;
    Instance* const mine = mineInReach(thread, Reach);
    if (mine && !(owner && owner->carriedObject.get() == mine)) {  // a shot doesn't explode at the crate on its shooter's head
        Thread* const other = mine->thread;
        // Sets off the other side as well, through its own touch callback; for a missile that is
        // touchShot.
        if (other && other->touch) other->touch(other, thread, nullptr);
        return true;
    }
    if (isBomb(thread) && (shot.flags & ShotFlag::Blocked)) return true;
    // Counts down only in updates where the shot meets nothing, as each return above ends the
    // shot.
    if (shot.ignoreCount > 0) --shot.ignoreCount;
    return false;
}
}  // namespace

void MovingExplosive_Fire(Driver& d, bool missile, bool backward) {
    constexpr i32 OwnerSpared = 60;
    GameState& game = Game();
    // Comes before the rumble and the counters, so that a refused shot leaves no trace.
    if (game.race.liveShotCount >= MostShots) return;
    Pad_SetRumbleA(d, 8, 0);
    Pad_SetRumbleB(d, 8, 127);
    Driver* const target = Shot_PickTarget(d);
    const BirthArgs Missile = {Model::Missile,          "bombtracker1", ThreadFlag::MediumStack, Bucket::Tracking, callback<MovingExplosive_Update>,
                               sizeof(MovingExplosive), nullptr};
    BirthArgs bomb = {Model::Bomb, "bomb1", ThreadFlag::MediumStack, Bucket::Other, callback<MovingExplosive_Update>, sizeof(MovingExplosive), nullptr};
    // Only the bomb gets the kart's thread as its parent; the missile is born without one.
    bomb.parent = d.kartInstance->thread;
    Instance* const born = birth(d, missile ? Missile : bomb, d.kartInstance->matrix);
    if (!born) return;
    // Counted only after the birth has succeeded, because endShot never runs for a shot that
    // wasn't born.
    ++d.shotsFired;
    ++game.race.liveShotCount;

    MovingExplosive& shot = shotOf(born);
    const bool juiced = Kart_IsJuiced(d);
    shot.chase.target = target;
    shot.ignoreCount = i16(frames(OwnerSpared));
    shot.flags = juiced ? ShotFlag::Juiced : i16(0);
    shot.velocity = missile && !juiced ? alongKart(d, 5, 8) : alongKart(d, 3, 7);
    if (!missile && backward) {
        // A bomb dropped behind is slow: 96 becomes -96 * 3 / 10 = -28.
        shot.velocity = {i16(-shot.velocity.x * 3 / 10), 0, i16(-shot.velocity.z * 3 / 10)};
        shot.flags |= ShotFlag::Backward;
    }
    const bool speaks = Kart_IsHuman(d);
    if (missile) {
        // A target that already has an incomingTracker keeps it.
        if (target && !target->incomingTracker) target->incomingTracker = Weapon_NearestChaser(target);
        Sound_PlayAtInstance(Sound::MissileLaunch, *d.kartInstance);
        if (speaks) VoiceLine_RequestForDriver(ids::VoiceLine::UsesMissile, &d, VoiceLineEveryone);
    } else {
        EulerAngles angles;
        Matrix_ToAngles(angles, d.kartInstance->matrix, 0);
        // turnBomb goes on from this roll angle, so the bomb starts in the kart's pose without a
        // jump.
        shot.angles = {angles.x, angles.y, angles.z};
        d.lastBomb = born;
        Sound_PlayAtInstance(Sound::BombThrow, *d.kartInstance);
        if (speaks) VoiceLine_RequestForDriver(ids::VoiceLine::UsesBomb, &d, VoiceLineEveryone);
    }
}

void MovingExplosive_ThrowShield(Driver& d, const Instance& shield, bool lasting) {
    constexpr i32 Small = 1024, OwnerSpared = 10;
    const i32 model = lasting ? Model::ThrownShield : Model::ThrownTimedShield;
    Instance* const born = birth(
        d, {model, "shieldbomb", ThreadFlag::MediumStack, Bucket::Other, callback<MovingExplosive_Update>, sizeof(MovingExplosive), d.kartInstance->thread},
        shield.matrix);
    if (!born) return;
    // The shot takes over the bubble's matrix but not its scale, so the size is set here.
    Instance_SetScale(*born, Small);
    shotOf(born).velocity = alongKart(d, 3, 7);
    // A third of a second, against two seconds for bombs and missiles.
    shotOf(born).ignoreCount = i16(frames(OwnerSpared));
}

void MovingExplosive_Update(Thread* thread) {
    // Another shot may have ended this missile through touchShot; without this test it would move
    // on and could still explode.
    if (thread->flags & ThreadFlag::Dead) return;
    MovingExplosive& shot = *Thread_Object<MovingExplosive>(thread);
    // Boxes are tested along the whole way of this frame, so a fast shot can't jump over one
    // between two positions.
    const LVec3 before = thread->instance->matrix.t;
    shot.time += Game().frameTicks;
    hear(thread, shot);
    steer(thread, shot);
    move(thread, shot);
    if (ApBox_CollectOnSegment(Game(), *thread->instance, shot.chase.owner, before)) return MovingExplosive_Explode(thread);
    touchInstances(thread, shot);
    // Over a hole the shot explodes at once, and meets isn't called.
    if (!followGround(thread, shot) || meets(thread, shot)) MovingExplosive_Explode(thread);
}

void MovingExplosive_Explode(Thread* thread) {
    MovingExplosive& shot = *Thread_Object<MovingExplosive>(thread);
    if (isBomb(thread)) {
        if (shot.chase.owner) shot.chase.owner->lastBomb = nullptr;
        Sound_PlayAtInstance(Sound::BombHit, *thread->instance);
    } else {
        Sound_PlayAtInstance(Sound::MissileHit, *thread->instance);
    }
    thread->flags |= ThreadFlag::Dead;
    // Needs the instance's place, so it runs here, before endShot releases the instance.
    Explosion_Spawn(*thread->instance);
}
