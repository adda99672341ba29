/*
 * Gives a driver a mask with a beam for a limited time, and uses the same object when a kart is
 * carried back to the track. Driver::maskObject links the driver to the mask's thread, and the
 * link is reused only while that thread isn't dead. For a rescue, Kart_UseMask puts the kart above
 * its spawn place and starts stateTimer. MaskWeapon_Update then lowers the kart until this timer
 * ends, drops the mask and lets the kart drive again.
 */
#include "game/world/kart/kart_mask.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/sound.h"
#include "core/log.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/world/kart/kart_input.h"
#include "game/world/kart/kart_states.h"
#include "game/world/kart/kart_turbo.h"
#include "game/world/kart/racers.h"
#include "game/world/race/start_points.h"

namespace {
using namespace ids;

constexpr i32 Time = 7680, JuicedTime = 11520;  // ticks
constexpr i32 CarryTicks = 960;
// 16384 / 30 gives 546 for a frame of 32 ticks, so the 960 ticks lower the kart by 16380, almost
// the whole height.
constexpr i32 CarryHeight = 0x4000, Sinks = CarryHeight / (CarryTicks / 32);  // x 256, and what of it a frame takes
constexpr i32 ReleaseTurbo = 960, EarlyFire = 32, LateFire = 128;

bool isJuiced(const Driver& d) { return d.fruitCount >= JuicedFruit; }

Thread* birth(Driver& d, bool helper) {
    const i32 model = helper ? Model::HelperMask : Model::VillainMask;
    Instance* const mask = BirthWithThread(model, "mask", ThreadFlag::SmallStack, Bucket::Other, Mask_Update, sizeof(MaskObject), nullptr);
    if (!mask) {
        ApLog_Print("[AP POOL] Mask weapon birth NULL (crash averted)\n");
        return nullptr;
    }
    MaskObject& object = *Thread_Object<MaskObject>(mask->thread);
    object = {};
    mask->thread->destroy = Instance_ReleaseWithThread;
    object.driver = &d;
    object.size = 4096;
    object.beam = Birth3D(Game().modelTable[Model::MaskBeam], "zenobeam1", mask->thread);
    // The mask is still returned without its beam, so object.beam can be null while the mask
    // lives.
    if (!object.beam) ApLog_Print("[AP POOL] Mask beam birth NULL (crash averted)\n");
    return mask->thread;
}

bool hasMask(const Driver& d) {
    const Thread* const mask = d.maskObject;
    return mask && !(mask->flags & ThreadFlag::Dead);
}
void dismissMask(Driver& d) {
    // The thread isn't destroyed here; only its time ends. With the link cleared, the next birth
    // makes a new mask.
    if (hasMask(d)) Thread_Object<MaskObject>(d.maskObject)->timeLeft = 0;
    d.maskObject = nullptr;
}
}  // namespace

Thread* Kart_BirthMaskWeapon(Driver* driver, bool withSound) {
    Driver& d = *driver;
    const bool helper = Driver_HasHelperMask(d.driverId);
    // A living mask is kept and just gets its full time again. A failed birth leaves the link null
    // and returns before MaskOn is set.
    if (!hasMask(d)) d.maskObject = birth(d, helper);
    if (!d.maskObject) return nullptr;
    MaskObject& object = *Thread_Object<MaskObject>(d.maskObject);
    object.timeLeft = isJuiced(d) ? JuicedTime : Time;
    d.kartFlags |= KartFlag::MaskOn;
    if (withSound && !(Game().gameMode & GameMode::Hub)) Kart_PlaySound(d, helper ? Sound::HelperMask : Sound::VillainMask);
    return d.maskObject;
}

void Kart_UseMask(Thread* thread, Driver* driver) {
    Driver& d = *driver;
    Driver_PlaceAtSpawn(d, d.quadUnder);
    Kart_EnterCarriedState(thread, driver);
    d.stateTimer = CarryTicks;
    d.position.y += CarryHeight;
    // Must come before the change of kartFlags below, because it sets MaskOn.
    if (!(Game().gameMode & GameMode::Hub)) Kart_BirthMaskWeapon(driver, false);
    d.kartFlags &= ~KartFlag::MaskOn;  // it carries, and does not protect
}

// Who gives gas just before the mask lets go starts with a boost.
void MaskWeapon_Update(Thread* thread, Driver* driver) {
    Driver& d = *driver;
    const i32 ticks = Game().frameTicks;
    d.position.y -= Sinks * ticks / 32;
    d.previousPosition = d.position;
    d.stateTimer = i16(std::max(d.stateTimer - ticks, 0));
    const bool gas = d.gasInput > 0;
    // Here maskTarget counts how long gas has been held without a break; letting go puts it back
    // to 0.
    d.maskTarget = i16(gas ? std::min(d.maskTarget + ticks, CarryTicks) : 0);
    if (d.stateTimer > 0) return;
    dismissMask(d);
    Driver_EnterDrivingState(thread, driver);
    constexpr i32 Close = 160, Far = 480;
    // At 32 ticks a frame, gas held for the last 1 to 4 frames gives LateFire, 5 to 14 frames give
    // EarlyFire, and from 15 frames (480 ticks) there is no boost.
    if (d.maskTarget > 0 && d.maskTarget < Far) Kart_AddTurbo(driver, ReleaseTurbo, 0, d.maskTarget < Close ? LateFire : EarlyFire);
    d.maskTarget = 0;
}
