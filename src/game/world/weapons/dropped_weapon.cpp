/*
 * Moves crates and potions from the moment a kart drops them until they blow up, shatter or land
 * on a driver's head. A new weapon is either laid on the ground behind the kart or given speed
 * ahead. Crate_Update runs the weapons on the track and passes thrown ones to Tnt_ThrownOff or
 * Potion_Fly, which hands back after the landing. The thread's modelIndex decides between the
 * behaviour of TNT, nitro and potions. A weapon that ends gets the Dead flag, and its destroy
 * callback gives back its place and its instances.
 */
#include "game/world/weapons/dropped_weapon.h"
#include "core/ids/game_mode.h"
#include "core/ids/geometry.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/sound.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/geom_lib.h"
#include "game/engine/scratchpad.h"
#include "game/engine/sound/object_sound.h"
#include "game/engine/sound/voice_request.h"
#include "game/engine/transform.h"
#include "game/world/camera/view_flash.h"
#include "game/world/collision/coll.h"
#include "game/world/effect_objects.h"
#include "game/world/hazards/castle_teeth.h"
#include "game/world/hazards/mover_colliders.h"
#include "game/world/hazards/platforms.h"
#include "game/world/kart/kart_fruit.h"
#include "game/world/kart/kart_turbo.h"
#include "game/world/weapons/blasts.h"
#include "game/world/weapons/cloud.h"
#include "game/world/weapons/drop_list.h"
#include "game/world/weapons/hits.h"
#include "game/world/weapons/tnt_on_head.h"
#include "game/world/weapons/weapon_birth.h"
#include "game/world/weapons/weapon_objects.h"
#include "game/world/weapons/weapon_targets.h"

using namespace ids;

namespace {
constexpr i32 One = 4096, Gravity = 4, DeepestFall = -96;
constexpr i16 Shake = 30;

i32 ticks() { return Game().frameTicks; }
bool isPotion(const Thread* thread) { return thread->modelIndex == Model::PotionRed || thread->modelIndex == Model::PotionGreen; }
bool isTnt(const Thread* thread) { return thread->modelIndex == Model::TntCrate; }
DroppedWeapon& weaponOf(Thread* thread) { return *Thread_Object<DroppedWeapon>(thread); }

void endDropped(Thread* thread) {
    DroppedWeapon& weapon = weaponOf(thread);
    SlotPool_Release(&weapon);
    Driver* const host = weapon.headHost;
    // The driver may carry another crate by now, so the pointer is cleared only if it still means
    // this one.
    if (host && host->carriedObject && host->carriedObject.get() == thread->instance.get()) host->carriedObject = nullptr;
    Effect_ReleaseInstances(thread);
}

// Destroys the weapon when an explosion, another weapon or a hazard of the level reaches it. A TNT crate on a driver's head stays.
void touchDropped(Thread* thread, Thread*, CollQuery*) {
    DroppedWeapon& weapon = weaponOf(thread);
    // Only the first touch counts: later ones find the Dead flag and cause no second sound or
    // explosion.
    if ((thread->flags & ThreadFlag::Dead) || (isTnt(thread) && weapon.headHost)) return;
    Instance& instance = *thread->instance;
    Sound_PlayAtInstance(isTnt(thread) ? Sound::TntBlast : Sound::Glass, instance);
    thread->flags |= ThreadFlag::Dead;
    if (isPotion(thread)) return;
    Weapon_BirthExplosion(instance);
    Instance_Vanish(instance);
}

CollQuery& findGround(const LVec3& at, i32 above, i32 below, i16 radius) {
    return Coll_SearchColumn(at, {.above = above, .below = below, .blocks = QueryMask::Weapon, .search = CollSearch::Instances, .radius = radius});
}

Instance* instanceOf(const InstanceCollider* collider) {
    const InstanceDef* const owner = collider ? collider->owner.get() : nullptr;
    return owner ? owner->live.get() : nullptr;
}
Instance* touchedInstance(const CollQuery& query) { return instanceOf(query.hitInstance.get()); }

InstanceCollider* platformOf(const CollQuery& query) {
    // A live instance that was hit decides alone, even if it is no platform. The ground quad is
    // asked only if there is no such instance.
    if (touchedInstance(query)) return Platform_Is(*query.hitInstance) ? query.hitInstance.get() : nullptr;
    return query.quadHits ? MoverColliders_PlatformOf(query.hitQuad) : nullptr;
}

void board(DroppedWeapon& weapon, const LVec3& at, InstanceCollider& collider) {
    const Matrix& platform = instanceOf(&collider)->matrix;
    Matrix inverse;
    Matrix_InvertRigid(inverse, platform);
    // The place is stored along the platform's own axes, so that ride can turn it back with the
    // platform's matrix of a later frame.
    const LVec3 offset = GeomLib_ApplyMatrixToLong(inverse, {at.x - platform.t.x, at.y - platform.t.y, at.z - platform.t.z});
    weapon.carrierQuad = &collider;
    weapon.carrierOffset = {i16(offset.x), i16(offset.y), i16(offset.z)};
}

void ride(Instance& instance, DroppedWeapon& weapon) {
    const Instance* const carrier = instanceOf(weapon.carrierQuad.get());
    if (!carrier) return;
    const SVec3& on = weapon.carrierOffset;
    const LVec3 offset = GeomLib_ApplyMatrixToLong(carrier->matrix, {on.x, on.y, on.z});
    const LVec3& platform = carrier->matrix.t;
    const i32 floor = platform.y + offset.y;
    // The height changes only by the movement of the floor: with floorHeight 100 and a new floor
    // of 120 the weapon rises by 20. One that is still falling thus keeps its distance to the
    // floor.
    instance.matrix.t = {platform.x + offset.x, instance.matrix.t.y + floor - weapon.floorHeight, platform.z + offset.z};
    weapon.floorHeight = i16(floor);
}

void lieOnGround(Thread* thread, i16 yaw) {
    constexpr i32 Above = 64, Below = 400;
    constexpr i16 Radius = 64;
    Instance& instance = *thread->instance;
    DroppedWeapon& weapon = weaponOf(thread);
    CollQuery& query = findGround(instance.matrix.t, Above, Below, Radius);
    InstanceCollider* platform = nullptr;
    if (Instance* const touched = touchedInstance(query)) {
        platform = query.hitInstance;
        // The touched object gets the weapon's model and thread through the query, so these fields
        // are set before the call.
        query.testModel = thread->modelIndex;
        query.owner = thread;
        Weapon_TouchInstance(touched, &query);
        if (!Platform_Is(*platform)) return Explosive_Detonate(thread);
    } else {
        platform = platformOf(query);
    }
    if (query.quadHits || platform) {
        weapon.floorHeight = query.hitPoint.y;
        Matrix_FromUpAndYaw(instance.matrix, query.hitNormal, yaw);
        instance.matrix.t.y = query.hitPoint.y;
        if (platform) board(weapon, instance.matrix.t, *platform);
        return;
    }
    // There is no ground within 400 below. The deeper search leaves the height it finds in
    // deeper.y, and fall later lets the weapon sink there from where it is now. Without any ground
    // the weapon blows up at once.
    SVec3 deeper{i16(instance.matrix.t.x), i16(instance.matrix.t.y), i16(instance.matrix.t.z)};
    if (!Coll_FindGroundBelow(deeper)) return Explosive_Detonate(thread);
    weapon.floorHeight = deeper.y;
}

struct DropKind {
    i32 model;
    const char* name;
};

void placeBehind(Instance& instance, const Driver& d) {
    constexpr i32 Behind = 128;
    const Matrix& kart = d.kartInstance->matrix;
    instance.matrix = kart;
    // The third column of the matrix is the kart's forward axis, with 4096 as 1, so this is 128
    // units back. The height is left to lieOnGround.
    instance.matrix.t.x -= kart.m[0][2] * Behind / One;
    instance.matrix.t.z -= kart.m[2][2] * Behind / One;
}

void throwAhead(DroppedWeapon& weapon, const Driver& d) {
    constexpr i32 Ahead = 96, Up = 48;
    const auto& m = d.kartInstance->matrix.m;
    // Velocity is in units per 32 ticks, so at Gravity 4 the upward 48 is used up after 12 such
    // steps.
    weapon.velocity = {i16(m[0][2] * Ahead / One), Up, i16(m[2][2] * Ahead / One)};
    weapon.moveFlags |= DropFlag::Thrown;
}

Instance* birth(const DropKind& kind) {
    Instance* const instance =
        Effect_Birth({kind.model, kind.name, ThreadFlag::SmallStack, Bucket::Mine, callback<Crate_Update>, sizeof(DroppedWeapon), nullptr});
    if (!instance) return nullptr;
    instance->thread->destroy = callback<endDropped>;
    instance->thread->touch = callback<touchDropped>;
    return instance;
}

void drop(Driver& d, const DropKind& kind, bool thrown) {
    constexpr i32 OwnerSpared = 10;
    constexpr i32 FirstSize = 512;
    Instance* const instance = birth(kind);
    if (!instance) return;
    Thread* const thread = instance->thread;
    DroppedWeapon& weapon = weaponOf(thread);
    weapon.owner = &d;
    weapon.ownerInstance = d.kartInstance;
    weapon.ignoreCount = i16(frames(OwnerSpared));
    // The weapon keeps this itself, because the owner may no longer be juiced when the weapon hits
    // a kart.
    weapon.moveFlags = Kart_IsJuiced(d) ? DropFlag::Juiced : i16(0);
    // SlotPool_Fill below looks for the weapon's node, so the place must be taken first.
    SlotPool_Acquire(&weapon);
    Instance_SetScale(*instance, FirstSize);
    Sound_PlayAtInstance(Sound::DropWeapon, *d.kartInstance);
    if (Kart_IsHuman(d)) VoiceLine_RequestForDriver(ids::VoiceLine::DropsWeapon, &d, VoiceLineEveryone);
    if (thrown) {
        instance->matrix = d.kartInstance->matrix;
        throwAhead(weapon, d);
    } else {
        placeBehind(*instance, d);
        lieOnGround(thread, i16(d.headingYaw & 4095));
    }
    SlotPool_Fill(&weapon, instance);
    d.kartFlags |= KartFlag::DroppedWeapon;
    // lieOnGround may have blown the weapon up already, and then no copy of it is wanted.
    if (!thrown && !(thread->flags & ThreadFlag::Dead)) Kart_BirthFollower(&d, thread);
}

void grow(Instance& instance) {
    constexpr i32 Step = 512;
    if (instance.scale[0] < One) Instance_SetScale(instance, std::min(instance.scale[0] + perFrame(Step), One));
}

void fall(Instance& instance, DroppedWeapon& weapon) {
    LVec3& at = instance.matrix.t;
    // The old speed moves the weapon before gravity changes it. On the ground the speed goes on
    // down to -96, but floorHeight holds the weapon.
    at.y = std::max<i32>(at.y + (weapon.velocity.y * ticks() >> 5), weapon.floorHeight);
    weapon.velocity.y = i16(std::max(weapon.velocity.y - Gravity * ticks() / 32, DeepestFall));
}

void jolt(Driver& kart, i32 direction) { kart.hitShake = i16(direction * Shake); }

void splashPotion(Thread* thread, DroppedWeapon& weapon, Driver& kart) {
    // Potion_Fly sets lifeTicks to 3840 at the landing, so a thrown potion still counts as thrown
    // for that long on the ground. One dropped behind the kart never gets such a time.
    const i32 reason = weapon.lifeTicks > 0 ? HitReason::ThrownPotion : HitReason::Dropped;
    // The cloud needs both a hit that took effect and an owner who was juiced at the drop. The
    // flash, the jolt and the shattering follow even if a shield took the hit.
    if (Kart_ApplyHit(&kart, HitKind::SpinOut, weapon.owner, reason) && (weapon.moveFlags & DropFlag::Juiced)) Kart_BirthCloud(&kart);
    View_Flash(kart);
    jolt(kart, thread->modelIndex == Model::PotionGreen ? -1 : 1);
    Explosive_Detonate(thread);
}

void meetKart(Thread* thread, DroppedWeapon& weapon, Driver& kart) {
    const auto blowUp = [&](Driver* attacker, i32 direction) {
        Kart_ApplyHit(&kart, HitKind::BlownUp, attacker, HitReason::Dropped);
        jolt(kart, direction);
        Explosive_Detonate(thread);
    };
    if (isPotion(thread)) return splashPotion(thread, weapon, kart);
    // The crate on the head vanishes and the new one explodes. No attacker is named, so
    // Kart_HitPlayer credits nobody with this hit.
    if (Instance* const onHead = kart.carriedObject) {
        kart.carriedObject = nullptr;
        Instance_Vanish(*onHead);
        if (onHead->thread) onHead->thread->flags |= ThreadFlag::Dead;
        return blowUp(nullptr, 1);
    }
    // squash sets effectTimerA, and a kart that is still squashed is blown up instead of getting
    // the crate on its head.
    if (kart.effectTimerA > 0) return blowUp(nullptr, 1);
    if (!isTnt(thread)) return blowUp(weapon.owner, -1);
    // HitKind::Test asks whether a hit would count, without making a player spin. It still costs a
    // player the shield, and then the crate explodes here instead of jumping onto the head.
    if (!Kart_ApplyHit(&kart, HitKind::Test, weapon.owner, HitReason::Dropped)) return Explosive_Detonate(thread);
    jolt(kart, 1);
    TntOnHead_Begin(thread, kart);
}
}  // namespace

void Kart_DropCrate(Driver& d, bool thrown) {
    const bool juiced = Kart_IsJuiced(d);
    drop(d, juiced ? DropKind{Model::NitroCrate, "nitro1"} : DropKind{Model::TntCrate, "tnt1"}, thrown);
}
void Kart_DropPotion(Driver& d, bool thrown) { drop(d, {Kart_IsJuiced(d) ? Model::PotionRed : Model::PotionGreen, "beaker1"}, thrown); }

void LevelExplosive_Birth(Instance* place) {
    if (!(Game().gameMode & GameMode::Crystal)) return;  // other modes hide these crates
    Instance* const crate = birth({place->model->id, "nitro"});
    if (!crate) return;
    crate->matrix = place->matrix;
    DroppedWeapon& weapon = weaponOf(crate->thread);
    // fall never lets the crate sink below this height, so it stays where the level placed it.
    weapon.floorHeight = i16(place->matrix.t.y);
    SlotPool_Acquire(&weapon);
    place->flags &= ~InstanceFlag::VisibleMask;  // hides the level's own crate together with its collider
}

void Crate_Update(Thread* thread) {
    constexpr i16 FlightTicks = 240;
    constexpr i32 PotionReach = 6400, CrateReach = 14400;
    if (thread->flags & ThreadFlag::Dead) return;
    DroppedWeapon& weapon = weaponOf(thread);
    Instance& instance = *thread->instance;
    if (weapon.end == DropEnd::LeftBehind) return Explosive_Detonate(thread);
    // A thrown weapon that has already lost its place does not take off. It goes on to the end of
    // this function and blows up there.
    if ((weapon.moveFlags & DropFlag::Thrown) && weapon.end == DropEnd::None) {
        if (isTnt(thread)) {
            Instance_SetScale(instance, One / 2);
            weapon.floorHeight = TntFloorUnknown;
            return Thread_SwitchUpdate(thread, callback<Tnt_ThrownOff>);
        }
        // Everything thrown except TNT takes this way, so Potion_Fly also moves nitro crates.
        weapon.lifeTicks = FlightTicks;
        return Thread_SwitchUpdate(thread, callback<Potion_Fly>);
    }
    weapon.lifeTicks = i16(std::max(weapon.lifeTicks - ticks(), 0));
    Anim_Loop(instance);
    // ride updates floorHeight, which fall then uses as its limit, so the order matters.
    ride(instance, weapon);
    fall(instance, weapon);
    grow(instance);
    if (Driver* const kart = Weapon_FindDriverNear(instance, weapon.ignoreCount, isPotion(thread) ? PotionReach : CrateReach, weapon.owner))
        meetKart(thread, weapon, *kart);
    if (weapon.ignoreCount > 0) --weapon.ignoreCount;
    if (weapon.end != DropEnd::None && !(thread->flags & ThreadFlag::Dead)) Explosive_Detonate(thread);
}

void Potion_Fly(Thread* thread) {
    constexpr i32 Above = 256, Below = 64, Close = 48;
    constexpr i16 LyingTicks = 3840;
    DroppedWeapon& weapon = weaponOf(thread);
    Instance& instance = *thread->instance;
    LVec3& at = instance.matrix.t;
    at = {at.x + (weapon.velocity.x * ticks() >> 5), at.y + (weapon.velocity.y * ticks() >> 5), at.z + (weapon.velocity.z * ticks() >> 5)};
    weapon.velocity.y = i16(std::max(weapon.velocity.y - Gravity * ticks() / 32, DeepestFall));
    weapon.lifeTicks = i16(std::max(weapon.lifeTicks - ticks(), 0));
    grow(instance);

    // The column starts 256 above the weapon, so ground into which it has sunk during this step is
    // still found.
    const CollQuery& query = findGround(at, Above, Below, 0);
    Instance* const touched = touchedInstance(query);
    if (touched && touched->model && touched->model->id == Model::CastleTeeth) Teeth_Open(touched);
    InstanceCollider* const platform = platformOf(query);
    if (!query.quadHits && !platform) {
        SVec3 deeper{i16(at.x), i16(at.y), i16(at.z)};
        if (!Coll_FindGroundBelow(deeper)) Explosive_Detonate(thread);
        return;
    }
    // A weapon starts at the height of the kart, so without the test of the speed it could land in
    // its first step, while it is still rising.
    if (at.y - query.hitPoint.y > Close || weapon.velocity.y > 0) return;
    at.y = weapon.floorHeight = query.hitPoint.y;
    if (platform) board(weapon, at, *platform);
    // With the flag still set, Crate_Update would send the weapon flying again.
    weapon.moveFlags &= ~DropFlag::Thrown;
    weapon.lifeTicks = LyingTicks;
    weapon.velocity = {};
    Thread_SwitchUpdate(thread, callback<Crate_Update>);
}

void Explosive_Detonate(Thread* thread) {
    Instance& instance = *thread->instance;
    thread->flags |= ThreadFlag::Dead;
    Sound_PlayAtInstance(isTnt(thread) ? Sound::TntBlast : Sound::Glass, instance);
    if (isPotion(thread))
        Potion_Shatter(instance);
    else
        Explosive_Blast(instance);
    Instance_Vanish(instance);
}

void Kart_BirthFollower(Driver* driver, Thread* weapon) {
    constexpr i32 Fast = 7680, FirstSize = 512, Frames = 7;
    const Driver& d = *driver;
    if (d.speed <= Fast || !Kart_IsHuman(d)) return;
    Instance* const instance =
        Effect_Birth({weapon->modelIndex, "follower", ThreadFlag::SmallStack, Bucket::Follower, callback<Follower_Update>, sizeof(FollowerObject), nullptr});
    if (!instance) return;
    Instance_SetScale(*instance, FirstSize);
    instance->matrix = weapon->instance->matrix;
    const LVec3& at = instance->matrix.t;
    *Thread_Object<FollowerObject>(instance->thread) = {frames(Frames), driver, weapon, weapon->serial, {i16(at.x), i16(at.y), i16(at.z)}, 0};
}

void Follower_Update(Thread* thread) {
    FollowerObject& follower = *Thread_Object<FollowerObject>(thread);
    const Driver& d = *follower.driver;
    const bool drives = d.kartState == KartState::Driving || d.kartState == KartState::Drifting;
    // The count drops before it is tested, so a count of 7 moves the copy six times and ends it in
    // the seventh update. A changed serial number means that the thread no longer belongs to the
    // same weapon.
    if (--follower.framesLeft <= 0 || !drives || follower.weapon->serial != follower.weaponSerial || d.speed < 0) {
        thread->flags |= ThreadFlag::Dead;
        return;
    }
    Instance& instance = *thread->instance;
    // The size doubles from 512 to 1024 and 2048, half the full size, in two updates.
    if (instance.scale[0] < One / 2) Instance_SetScale(instance, 2 * instance.scale[0]);
    const SVec3& from = follower.weaponPosition;
    const LVec3& kart = d.kartInstance->matrix.t;
    // The copy stays halfway between the spot of the drop and the kart, so it moves at half the
    // kart's speed.
    instance.matrix.t = {(from.x + kart.x) / 2, (from.y + kart.y) / 2, (from.z + kart.z) / 2};
}
