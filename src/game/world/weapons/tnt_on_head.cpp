/*
 * Runs a TNT crate from the moment a kart picks it up until it explodes, as a chain of thread
 * updates. TntOnHead_Begin hands the crate to TntOnHead_Fall, which drops it onto the driver's
 * head, and TntOnHead_Tick then runs the fuse for three seconds. Enough jumps, or luck for a
 * computer-driven kart, pass it to Tnt_ThrownOff, which lets it fall and detonate. weapon.headHost
 * and the host's carriedObject belong together, so leaveHead clears both.
 */
#include "game/world/weapons/tnt_on_head.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/sound.h"
#include "core/table.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/random.h"
#include "game/engine/sound/object_sound.h"
#include "game/engine/transform.h"
#include "game/world/kart/kart_turbo.h"
#include "game/world/weapons/blasts.h"
#include "game/world/weapons/drop_list.h"
#include "game/world/weapons/dropped_weapon.h"
#include "game/world/weapons/hits.h"
#include "game/world/weapons/weapon_birth.h"
#include "game/world/weapons/weapon_objects.h"

using namespace ids;

namespace {
constexpr i32 One = 4096, OnHeadSize = One / 2, DeepestFall = -96;
constexpr i16 LastCount = 90;  // frames of 1/30 s until the crate explodes
constexpr auto HeadHeights = Table_Of<u8>({32, 32, 64, 32, 32, 48, 32, 32, 48, 32, 48, 32, 32, 32, 32, 32});

DroppedWeapon& weaponOf(Thread* thread) { return *Thread_Object<DroppedWeapon>(thread); }
i32 ticks() { return Game().frameTicks; }

// The mask keeps the driver's index within eight entries. The unsigned cast would turn a negative
// character id into a huge number, so an id outside the table gets the first entry.
i32 headHeight(const Driver& d) {
    const u32 character = u32(Globals().characterIds[d.driverId & 7]);
    return character < std::size(HeadHeights) ? HeadHeights[character] : HeadHeights[0];
}

// Half size up to count 69, then 102 more per count: 70 gives 2150, and 89, the last count before
// the blast, gives 2048 + 20 * 102 = 4088, just under full size.
i32 sizeAt(i32 count) {
    constexpr i32 Still = 69, Step = 102;
    return OnHeadSize + std::max(count - Still, 0) * Step;
}

void leaveHead(DroppedWeapon& weapon) {
    if (weapon.headHost) weapon.headHost->carriedObject = nullptr;
    weapon.headHost = nullptr;
}

void vanish(Thread* thread) {
    leaveHead(weaponOf(thread));
    Instance_Vanish(*thread->instance);
    thread->flags |= ThreadFlag::Dead;
}

void followHead(Instance& crate, const Driver& host) {
    crate.matrix = host.kartInstance->matrix;
    crate.matrix.t.y += headHeight(host);
}

// False: the crate has exploded.
bool staysOn(Thread* thread, const Driver& host) {
    const bool blownUp = host.kartState == KartState::Blasted;
    const bool hurt = host.kartState == KartState::Crashing || host.kartState == KartState::Spinning || host.kartState == KartState::MaskGrabbed;
    if (!blownUp && !hurt) return true;
    Instance& crate = *thread->instance;
    Sound_PlayAtInstance(Sound::TntBlast, crate);
    thread->flags |= ThreadFlag::Dead;
    if (blownUp)
        Weapon_BirthExplosion(crate);
    else
        Explosive_Blast(crate);
    vanish(thread);
    return false;
}

bool isShakenOff(DroppedWeapon& weapon, const Driver& host) {
    constexpr i32 OneIn = 270;
    if (!Kart_IsHuman(host)) return GameRng_Range(frames(OneIn)) == 0;
    // Only the frame in which the jump flag appears counts, so one long jump takes one off
    // jumpsLeft.
    const bool jumps = host.kartFlags & ~host.prevFlags & KartFlag::Jumping;
    if (jumps && weapon.jumpsLeft > 0) --weapon.jumpsLeft;
    return weapon.jumpsLeft == 0;
}

void throwOff(Thread* thread, DroppedWeapon& weapon) {
    constexpr i16 Up = 48;
    Instance_SetScale(*thread->instance, OnHeadSize);
    // Whoever shook the crate off now owns it. This must come before leaveHead, which clears
    // headHost.
    weapon.owner = weapon.headHost;
    weapon.floorHeight = TntFloorUnknown;
    weapon.velocity = {0, Up, 0};
    leaveHead(weapon);
    Thread_SwitchUpdate(thread, callback<Tnt_ThrownOff>);
}

void goOff(Thread* thread, DroppedWeapon& weapon, Driver& host) {
    constexpr i16 Shake = 30;
    thread->flags |= ThreadFlag::Dead;
    Kart_ApplyHit(&host, HitKind::BlownUp, weapon.owner, HitReason::Other);
    host.hitShake = Shake;
    Sound_PlayAtInstance(Sound::TntBlast, *thread->instance);
    Explosive_Blast(*thread->instance);
    vanish(thread);
}
}  // namespace

void TntOnHead_Begin(Thread* thread, Driver& kart) {
    constexpr i16 Up = 48;
    DroppedWeapon& weapon = weaponOf(thread);
    SlotPool_Release(&weapon);
    weapon.end = DropEnd::None;  // cancels the explosion that `SlotPool_Release` has ordered
    weapon.headHost = &kart;
    weapon.tickCount = weapon.ignoreCount = 0;
    weapon.velocity = {0, Up, 0};
    kart.carriedObject = thread->instance;
    thread->instance->flags |= InstanceFlag::DepthScale;
    Sound_PlayAtInstance(Sound::TntOnHead, *thread->instance);
    Thread_SwitchUpdate(thread, callback<TntOnHead_Fall>);
}

// Only the host changes: fuse, jumpsLeft and owner carry over, so the new driver gets just the
// time that is left.
bool TntOnHead_ChangeHost(Instance& crate, Driver& kart) {
    constexpr i32 Stays = 30;  // frames of 1/30 s before the crate can change karts again, since the two karts still touch
    DroppedWeapon& weapon = weaponOf(crate.thread);
    if (weapon.ignoreCount > 0) return false;
    weapon.headHost = &kart;
    weapon.ignoreCount = i16(frames(Stays));
    return true;
}

void TntOnHead_Fall(Thread* thread) {
    constexpr i32 Turn = 256;
    DroppedWeapon& weapon = weaponOf(thread);
    Instance& crate = *thread->instance;
    const Driver* const host = weapon.headHost;
    if (!host) return vanish(thread);
    if (weapon.ignoreCount > 0) --weapon.ignoreCount;
    const i32 step = perFrame(Turn), above = crate.matrix.t.y - host->kartInstance->matrix.t.y;
    // With 32 ticks in a frame, the starting velocity of 48 lifts the crate by 48, 44, 40 and so
    // on, 312 units in all, before it falls.
    const i32 height = std::max(above + (weapon.velocity.y * ticks() >> 5), headHeight(*host));
    weapon.spin = i16((weapon.spin + step) & 4095);
    Matrix spin;
    Matrix_FromAngles(spin, {0, weapon.spin, 0});
    followHead(crate, *host);
    Matrix_Compose(crate.matrix, crate.matrix, spin);
    // followHead and the composition serve the rotation only; the position is set again here, with
    // the falling height in place of the resting one.
    crate.matrix.t = host->kartInstance->matrix.t;
    crate.matrix.t.y += height;
    weapon.velocity.y = i16(std::max(weapon.velocity.y - ticks() / 8, DeepestFall));
    Instance_SetScale(crate, std::max(crate.scale[0] - step, OnHeadSize));
    // The crate must be both down and shrunk to half size before the fuse starts; tickCount stays
    // at 0 until then.
    if (height > headHeight(*host) || crate.scale[0] > OnHeadSize) return;
    weapon.jumpsLeft = i16(8 - GameRng_Range(2));
    Sound_PlayAtInstance(Sound::TntSettle, crate);
    Thread_SwitchUpdate(thread, callback<TntOnHead_Tick>);
}

void TntOnHead_Tick(Thread* thread) {
    DroppedWeapon& weapon = weaponOf(thread);
    Driver* const host = weapon.headHost;
    if (!host) return vanish(thread);
    if (weapon.ignoreCount > 0) --weapon.ignoreCount;
    Instance& crate = *thread->instance;
    followHead(crate, *host);
    if (!staysOn(thread, *host)) return;
    if (isShakenOff(weapon, *host)) return throwOff(thread, weapon);

    // At 60 fps the fuse advances in every other frame, so a count stays 1/30 s and each tick
    // sound plays once. The checks above still run in every frame, so no jump is missed.
    if (fps60Mode && (Game().frameCount & 1)) return;
    for (const i16 tick : {0, 20, 40, 60, 70, 80})
        if (weapon.tickCount == tick) Sound_PlayAtInstance(Sound::TntTick, crate);
    if (weapon.tickCount >= LastCount) return goOff(thread, weapon, *host);
    Instance_SetScale(crate, sizeAt(weapon.tickCount));
    ++weapon.tickCount;
}

void Tnt_ThrownOff(Thread* thread) {
    if (thread->flags & ThreadFlag::Dead) return;
    DroppedWeapon& weapon = weaponOf(thread);
    Instance& crate = *thread->instance;
    LVec3& at = crate.matrix.t;
    const Driver* const owner = weapon.owner;
    if (!owner && weapon.end != DropEnd::None) return Explosive_Detonate(thread);
    at.y += weapon.velocity.y * ticks() >> 5;
    // The landing height is that of the owner's kart in the first frame after the throw, not the
    // ground under the crate. Without an owner it stays at TntFloorUnknown, 16383, and a crate at
    // or below that height detonates at once.
    if (owner && weapon.floorHeight == TntFloorUnknown) weapon.floorHeight = i16(owner->kartInstance->matrix.t.y);
    if (weapon.floorHeight >= at.y) return Explosive_Detonate(thread);
    weapon.velocity.y = i16(std::max(weapon.velocity.y - (4 * ticks() >> 5), DeepestFall));
}
