/*
 * Keeps a rain cloud over a kart for a limited time, and can hold a turning roulette in place of
 * the kart's weapon meanwhile. The cloud's thread finds its driver through its parent, the kart's
 * thread, while the driver points back through cloudThread. Cloud_Update moves the cloud and
 * counts its time down, then hands over to Cloud_FollowAndFade, which shrinks the cloud until the
 * thread ends. The rain is a record borrowed from a pool that may be empty, so each use checks for
 * null.
 */
#include "game/world/weapons/cloud.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/random.h"
#include "game/world/kart/kart_body.h"
#include "game/world/weapons/weapon_birth.h"
#include "game/world/weapons/weapon_roulette.h"

using namespace ids;

namespace {
constexpr i16 Life = 7680;  // 8 seconds in ticks
constexpr i32 OverKart = 128, OverCloud = 128, Size = 2048;
constexpr i16 HoldsRoulette = 1;

void releaseCloud(Thread* thread) {
    CloudObject& cloud = *Thread_Object<CloudObject>(thread);
    if (cloud.rain) {
        ObjectPool& pool = Pool_Of(PoolId::Rain);
        List_Unlink(pool.takenList, cloud.rain.get());
        List_PushFront(pool.freeList, cloud.rain.get());
        cloud.rain = nullptr;
    }
    Effect_ReleaseInstances(thread);
}

RainCloud* takeRain(Instance* cloud) {
    constexpr i32 FallSpeed = -40;
    ObjectPool& pool = Pool_Of(PoolId::Rain);
    auto* const rain = static_cast<RainCloud*>(List_MoveFrontToOther(pool.freeList, pool.takenList));
    if (!rain) return nullptr;
    // The record is already in the taken list, so its links are kept across the clearing. Without
    // them the list would be cut at this record.
    const Ptr<RainCloud> next = rain->next, prev = rain->prev;
    *rain = {};
    rain->next = next;
    rain->prev = prev;
    const LVec3& at = cloud->matrix.t;
    rain->targetStreaks = 30;
    rain->origin = {i16(at.x), i16(at.y + OverCloud), i16(at.z)};
    rain->heightStep = FallSpeed;
    rain->cloud = cloud;
    return rain;
}

Driver* kartUnder(Thread* cloud) { return cloud->parent ? Thread_Object<Driver>(cloud->parent) : nullptr; }

void renew(CloudObject& cloud) {
    cloud.timeLeft = Life;
    // % 400 / 100 gives 0 to 3, for example 150 / 100 = 1, so about one renewal in four makes the
    // cloud hold the roulette.
    cloud.effect = i16(MenuRng_Next() % 400 / 100);
}
}  // namespace

void Kart_BirthCloud(Driver* driver) {
    Driver& d = *driver;
    if (d.cloudThread) return renew(*Thread_Object<CloudObject>(d.cloudThread));
    Thread* const kart = d.kartInstance->thread;
    Instance* const instance =
        Effect_Birth({Model::RainCloud, "cloud1", ThreadFlag::SmallStack, Bucket::Other, callback<Cloud_Update>, sizeof(CloudObject), kart});
    if (!instance) return;
    instance->thread->destroy = callback<releaseCloud>;
    instance->matrix = {{{4096, 0, 0}, {0, 4096, 0}, {0, 0, 4096}}, 0, d.kartInstance->matrix.t};
    instance->matrix.t.y += OverKart;
    Instance_SetScale(*instance, Size);
    instance->otBiasNear = d.kartInstance->otBiasNear;
    instance->otBiasFar = d.kartInstance->otBiasFar;

    CloudObject& cloud = *Thread_Object<CloudObject>(instance->thread);
    cloud.rain = takeRain(instance);
    cloud.timeLeft = Life;
    // A first cloud holds the roulette only if the kart has a weapon and its itemTimer is 0. A
    // renewal picks the effect by chance instead.
    cloud.effect = d.weaponKind != Weapon::None && d.itemTimer == 0 ? HoldsRoulette : i16(0);
    d.cloudThread = instance->thread;
}

static void follow(Thread* thread, const Driver& driver) {
    Instance_ShowLikeKart(*thread->instance, driver);
    const LVec3& kart = driver.kartInstance->matrix.t;
    LVec3& at = thread->instance->matrix.t;
    // Each call halves the distance to the point 128 above the kart, for example 80, 40, 20, so
    // the cloud trails behind a moving kart.
    at = {(at.x + kart.x) / 2, (at.y + kart.y + OverKart) / 2, (at.z + kart.z) / 2};
    if (RainCloud* const rain = Thread_Object<CloudObject>(thread)->rain) rain->origin = {i16(at.x), i16(at.y + OverCloud), i16(at.z)};
}

void Cloud_FollowAndFade(Thread* thread) {
    constexpr i32 Shrinking = 256, Fading = 512, Drying = 2;
    const Driver* const driver = kartUnder(thread);
    // At 60 frames per second every second frame is left out, because the steps below are fixed
    // amounts per call.
    if (fps60Mode && (Game().frameCount & 1)) return;
    Instance& instance = *thread->instance;
    const i32 size = instance.scale[0] - Shrinking;
    // From 2048 the size falls by 256 a call and reaches 0 in the eighth, which ends the thread.
    if (!driver || !driver->kartInstance || size <= 0) {
        thread->flags |= ThreadFlag::Dead;
        return;
    }
    follow(thread, *driver);
    Instance_SetScale(instance, i16(size));
    instance.fade = i16(instance.fade + Fading);
    if (RainCloud* const rain = Thread_Object<CloudObject>(thread)->rain) rain->streaks = std::max(rain->streaks - Drying, 0);
}

void Cloud_Update(Thread* thread) {
    CloudObject& cloud = *Thread_Object<CloudObject>(thread);
    Driver* const driver = kartUnder(thread);
    if (!driver || !driver->kartInstance) {
        thread->flags |= ThreadFlag::Dead;
        return;
    }
    follow(thread, *driver);
    if (RainCloud* const rain = cloud.rain; rain && rain->streaks < rain->targetStreaks) ++rain->streaks;

    cloud.timeLeft = i16(std::max(cloud.timeLeft - Game().frameTicks, 0));
    if (cloud.timeLeft && driver->kartState != KartState::MaskGrabbed) {
        if (cloud.effect == HoldsRoulette) Roulette_Hold(*driver);
        return;
    }
    // The driver lets go of the cloud before it fades, so a new hit births a fresh cloud instead
    // of renewing one that is disappearing.
    driver->cloudThread = nullptr;
    if (cloud.effect == HoldsRoulette) Roulette_Stop(*driver);
    thread->update = callback<Cloud_FollowAndFade>;
}
