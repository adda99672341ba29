/*
 * Creates the visible explosions of crates, shots and potions, and passes their effect on to
 * whatever lies within a radius. Each visible explosion is a thread of its own that plays its
 * animations and then ends, independent of the hits. For the hits, a Blast record describes the
 * source, place and radius; `reach` searches a thread bucket with it and `reachLevel` searches the
 * level's instances. What they find comes back through Explosion_OnContact and
 * Weapon_TouchInstance, which hit karts or call the object's own touch handler. The source's
 * thread must still exist during the blast, because the hit code reads the weapon's owner from it.
 */
#include "game/world/weapons/blasts.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/log.h"
#include "game/asks/crates.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/scratchpad.h"
#include "game/world/camera/view_flash.h"
#include "game/world/collision/coll.h"
#include "game/world/effect_objects.h"
#include "game/world/hazards/castle_teeth.h"
#include "game/world/weapons/hits.h"
#include "game/world/weapons/weapon_birth.h"
#include "game/world/weapons/weapon_objects.h"
#include "game/world/weapons/weapon_particles.h"

#include <algorithm>

using namespace ids;

namespace {
constexpr i32 One = 4096;
// No rotation and no translation. Code that assigns it must set the position afterwards.
constexpr Matrix Upright = {{{One, 0, 0}, {0, One, 0}, {0, 0, One}}, 0, {}};
// bits of InstanceFlag. Plain: NoOrderingRun; Lying: NoOrderingRun and the value 4 of BlendMask; Shockwave: DepthScale
constexpr u32 Lying = 0x2040000, Plain = 0x2000000, Shockwave = 0x200;
constexpr u32 TntColour = 0x0AD10000, NitroColour = 0x01EAC000;

// An instance without a model gives None, so callers can compare ids without a null check.
i32 idOf(const Instance& instance) { return instance.model ? instance.model->id : i32(Model::None); }
u32 crateColour(const Instance& crate) { return idOf(crate) == Model::TntCrate ? TntColour : NitroColour; }
// Decides in `hitKart` how the exploding thread's object is read: these models hold a
// DroppedWeapon, the others a MovingExplosive. A model on the wrong side would have its memory
// read as the wrong type.
bool isLying(i32 model) { return model == Model::NitroCrate || model == Model::TntCrate || model == Model::PotionRed || model == Model::PotionGreen; }

// Each part ends after its last frame, and the thread after the last part.
template <std::size_t N> void playParts(Thread* thread, Ptr<Instance>* const (&parts)[N]) {
    bool plays = false;
    for (Ptr<Instance>* const part : parts) {
        Instance* const instance = *part;
        // Null means that the part couldn't be created or has already ended.
        if (!instance) continue;
        if (Anim_PlayOn(*instance)) {
            plays = true;
            continue;
        }
        // The thread may point to the same instance as this part. That pointer has to go before
        // the release, or the thread would keep a released instance.
        if (thread->instance.get() == instance) thread->instance = nullptr;
        Instance_Release(instance);
        *part = nullptr;
    }
    if (!plays) thread->flags |= ThreadFlag::Dead;
}
void updateBlowup(Thread* thread) {
    BlowupObject& object = *Thread_Object<BlowupObject>(thread);
    playParts(thread, {&object.shockwave, &object.blowup});
}
void updateBurst(Thread* thread) {
    BurstObject& object = *Thread_Object<BurstObject>(thread);
    playParts(thread, {&object.lead, &object.second, &object.shockwave});
}

// The explosion takes over the crate's full matrix, while the shockwave takes just its position
// and stays upright however the crate is turned. If the shockwave can't be created, the explosion
// plays alone, as `playParts` skips null parts.
void birthBlowup(const Instance& crate) {
    Instance* const blowup =
        Effect_Birth({Model::CrateExplosion, "blowup", ThreadFlag::SmallStack, Bucket::Blowup, callback<updateBlowup>, sizeof(BlowupObject), nullptr});
    if (!blowup) return ApLog_Print("[AP POOL] Blowup explosion birth NULL (crash averted)\n");
    blowup->flags |= Lying;
    blowup->matrix = crate.matrix;
    blowup->colour = crateColour(crate);
    blowup->fade = One;
    BlowupObject& object = *Thread_Object<BlowupObject>(blowup->thread);
    object.blowup = blowup;
    object.shockwave = Effect_AddPart(idOf(crate) == Model::TntCrate ? Model::ShockwaveTnt : Model::ShockwaveNitro, "shockwave1", blowup->thread);
    if (!object.shockwave) return ApLog_Print("[AP POOL] Blowup shockwave birth NULL (crash averted)\n");
    object.shockwave->flags |= Shockwave;
    object.shockwave->matrix = Upright;
    object.shockwave->matrix.t = crate.matrix.t;
}

// Shared by the three parts of a burst. With more than two players each part is drawn at half
// size.
void placeBurst(Instance& part, const Instance& shot, u32 flags, const Matrix& matrix) {
    constexpr i32 Lower = 48;
    part.flags |= flags;
    part.matrix = matrix;
    // Must follow the assignment of the whole matrix, which would otherwise replace the position
    // with zero.
    part.matrix.t = shot.matrix.t;
    part.matrix.t.y -= Lower;
    part.otBiasNear = i8(part.otBiasNear - 2);
    if (Game().playerCount > 2) Instance_SetScale(part, One / 2);
}

void birthBurst(const Instance& shot) {
    // A quarter turn in the plane of the first two axes. The third row and column are zero, so the
    // part is flattened along the third axis.
    static constexpr Matrix OnItsSide = {{{0, -One, 0}, {One, 0, 0}, {0, 0, 0}}, 0, {}};
    Instance* const lead =
        Effect_Birth({Model::BurstExplosion, "explosion1", ThreadFlag::SmallStack, Bucket::Burst, callback<updateBurst>, sizeof(BurstObject), nullptr});
    // The first part owns the thread, so without it there is no burst at all. The other two are
    // optional.
    if (!lead) return;
    BurstObject& burst = *Thread_Object<BurstObject>(lead->thread);
    burst.lead = lead;
    burst.second = Effect_AddPart(Model::BurstExplosion2, "explosion2", lead->thread);
    burst.shockwave = Effect_AddPart(Model::ShockwaveBurst, "shockwave1", lead->thread);
    placeBurst(*lead, shot, 0, Upright);
    if (burst.second) placeBurst(*burst.second, shot, Plain, OnItsSide);
    if (burst.shockwave) placeBurst(*burst.shockwave, shot, Lying, Upright);
}

// The source is the thread of the weapon that explodes, not of the explosion that is drawn. The
// radius may be changed between two searches, as Explosive_Blast does.
struct Blast {
    Thread* source;
    i32 model;
    SVec3 place;
    i32 radius;
    Thread* spared = nullptr;  // kart that isn't hit; null: none
};

SVec3 placeOf(const Instance& instance) { return {i16(instance.matrix.t.x), i16(instance.matrix.t.y), i16(instance.matrix.t.z)}; }

// Calls Explosion_OnContact for the threads of one bucket that lie within the radius. Distances
// are compared squared, so 320 becomes 102400.
void reach(const Blast& blast, i32 bucket) {
    NearQuery query{};
    query.point = blast.place;
    query.radiusSquared = u32(blast.radius * blast.radius);
    query.owner = blast.source;
    query.found = [](NearQuery& q, Thread* other) {
        // The exploding weapon can be in the searched bucket itself, and must not set itself off
        // again.
        if (other != q.owner) Explosion_OnContact(q.owner, other);
    };
    Thread_ForEachNear(Game().threadBuckets[bucket].first, query, blast.spared);
}

// Finds instances of the level, which the thread buckets don't cover. Each one found goes to
// Weapon_TouchInstance, with the weapon's thread as the query's owner.
void reachLevel(const Blast& blast) {
    CollQuery query{};
    query.target = blast.place;
    query.radius = i16(blast.radius);
    query.radiusSq = blast.radius * blast.radius;
    query.testModel = i16(blast.model);
    query.owner = blast.source;
    query.filter = callback<Weapon_TouchInstance>;
    Coll_StartBoxQuery(query);
}

void shake(Driver& kart) {
    constexpr i16 Shake = 30;
    kart.hitShake = Shake;
    View_Flash(kart);
}

// The hit is credited to the weapon's owner. For a moving shot the shooter may be null, so the
// record is updated just when there is one; `longestShot` keeps the greatest time a hitting shot
// has been under way. A moving weapon other than a missile counts as a bomb.
void hitKart(Thread* explosion, Driver& kart) {
    if (isLying(explosion->modelIndex)) {
        Kart_ApplyHit(&kart, HitKind::BlownUp, Thread_Object<DroppedWeapon>(explosion)->owner, HitReason::Dropped);
    } else {
        const MovingExplosive& shot = *Thread_Object<MovingExplosive>(explosion);
        Driver* const shooter = shot.chase.owner;
        Kart_ApplyHit(&kart, HitKind::BlownUp, shooter, explosion->modelIndex == Model::Missile ? HitReason::Missile : HitReason::Bomb);
        if (shooter) shooter->longestShot = std::max(shooter->longestShot, shot.time);
    }
    shake(kart);
}
}  // namespace

Thread* Weapon_BirthExplosion(const Instance& place) {
    Instance* const explosion =
        Effect_Birth({Model::CrateExplosion, "explosion1", ThreadFlag::SmallStack, Bucket::Other, callback<Anim_PlayOnceUpdate>, 0, nullptr});
    if (!explosion) return nullptr;
    explosion->matrix = place.matrix;
    explosion->colour = crateColour(place);
    explosion->fade = One;
    return explosion->thread;
}

// Robot karts and other mines are reached at 320, or 256 in a boss race. Player karts get the same
// radius from TNT, but 128 from Nitro.
void Explosive_Blast(const Instance& crate) {
    constexpr i32 Wide = 320, BossWide = 256, NitroForPlayers = 128;
    birthBlowup(crate);
    const bool bossRace = Game().gameMode & GameMode::BossRace;
    Blast blast{crate.thread, idOf(crate), placeOf(crate), bossRace ? BossWide : Wide};
    reachLevel(blast);
    reach(blast, Bucket::Robot);
    reach(blast, Bucket::Mine);
    // Narrows the radius for the search that follows, so the player bucket has to stay last. Moved
    // further up, this line would also shrink the reach to robots and mines.
    if (blast.model != Model::TntCrate) blast.radius = NitroForPlayers;
    reach(blast, Bucket::Player);
}

// The shot's thread must hold a MovingExplosive, since its flags and owner are read from there.
void Explosion_Spawn(const Instance& shot) {
    constexpr i32 OfMissile = 128, Juiced = 512, Usual = 320;
    birthBurst(shot);
    const MovingExplosive& object = *Thread_Object<MovingExplosive>(shot.thread);
    const Driver* const owner = object.chase.owner;
    const i32 model = idOf(shot);
    // The missile is tested first, so a juiced missile keeps 128. Being juiced widens the other
    // shots from 320 to 512.
    const i32 radius = model == Model::Missile ? OfMissile : object.flags & ShotFlag::Juiced ? Juiced : Usual;
    // The owner's kart is spared by its thread. Without an owner or a kart instance nobody is
    // spared.
    const Blast blast{shot.thread, model, placeOf(shot), radius, owner && owner->kartInstance ? owner->kartInstance->thread.get() : nullptr};
    ApBox_CollectInRadius(Game(), shot, owner, radius);
    for (const i32 bucket : {Bucket::Player, Bucket::Robot, Bucket::Mine, Bucket::Tracking}) reach(blast, bucket);
    reachLevel(blast);
}

// Searches the level but no thread bucket, so karts aren't hit from here. The shards and the
// search still happen when the shatter effect can't be created.
void Potion_Shatter(const Instance& potion) {
    constexpr i32 Radius = 320, Shards = 5;
    const bool red = idOf(potion) == Model::PotionRed;
    Instance* const shatter = Effect_Birth(
        {red ? Model::ShatterRed : Model::ShatterGreen, "shatter1", ThreadFlag::SmallStack, Bucket::Other, callback<Anim_PlayOnceUpdate>, 0, nullptr});
    if (shatter) {
        shatter->flags |= Shockwave | InstanceFlag::FaceCamera;
        shatter->matrix = potion.matrix;
        Instance_SetScale(*shatter, One / 2);
    }
    const ParticlesOfThisFrame always;
    for (int i = 0; i < Shards; ++i) Particle_BirthAt(red ? WeaponParticles::RedShard : WeaponParticles::GreenShard, potion.matrix.t);
    reachLevel({potion.thread, idOf(potion), placeOf(potion), Radius});
}

void Explosion_OnContact(Thread* explosion, Thread* other) {
    switch (other->modelIndex) {
    case Model::PlayerKart:
    case Model::RobotKart: return hitKart(explosion, *Thread_Object<Driver>(other));
    case Model::NitroCrate:
    case Model::TntCrate:
    case Model::Missile:
    case Model::PotionRed:
    case Model::PotionGreen:
        // Another explosive decides for itself what the blast does to it, which is how one
        // explosion can set off the next. Other models are ignored.
        if (other->touch) other->touch(other, explosion, nullptr);
        break;
    default: break;
    }
}

// The castle teeth are opened directly. Other models go through the touch handler of their model
// type, and one without a handler doesn't react.
void Weapon_TouchInstance(Instance* instance, CollQuery* query) {
    const i32 id = idOf(*instance);
    if (id == Model::CastleTeeth) return Teeth_Open(instance);
    if (const auto touch = ModelType_For(id).touch) touch(instance, query->owner, query);
}
