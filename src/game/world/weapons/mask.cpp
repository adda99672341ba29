/*
 * Keeps a mask circling beside a kart for a limited time, and lowers a kart that a mask brings
 * back to the track. Kart_BirthMaskWeapon stores the mask's thread in the driver's maskObject;
 * Mask_Update then runs until timeLeft is 0 and hands over to Mask_Leave, which shrinks the mask
 * and ends the thread. A carried kart has a timer of its own, set in Kart_UseMask and counted down
 * in MaskWeapon_Update. Both paths share maskObject and KartFlag::MaskOn, which tells a protecting
 * mask from a carrying one.
 */
#include "game/world/weapons/mask.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/model.h"
#include "core/ids/object.h"
#include "core/ids/sound.h"
#include "core/log.h"
#include "game/engine/fixed_math.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/object_transform.h"
#include "game/engine/transform.h"
#include "game/world/kart/custom_racers.h"
#include "game/world/kart/kart_body.h"
#include "game/world/kart/kart_fruit.h"
#include "game/world/kart/kart_input.h"
#include "game/world/kart/kart_states.h"
#include "game/world/kart/kart_turbo.h"
#include "game/world/race/start_points.h"
#include "game/world/weapons/weapon_birth.h"

namespace {
using namespace ids;

constexpr i32 One = 4096, Radius = 64, OverKart = 64, TurnStep = 256;
constexpr i16 FixedPlace = 1;

void lookLikeKart(Instance& part, const Driver& d) {
    const Instance& kart = *d.kartInstance;
    Instance_ShowLikeKart(part, d);
    part.flags = (part.flags & ~InstanceFlag::Reflection) | (kart.flags & InstanceFlag::Reflection);
    if (kart.flags & InstanceFlag::Reflection) part.splitHeight = kart.splitHeight;
    part.otBiasNear = kart.otBiasNear;
    part.otBiasFar = kart.otBiasFar;
}

void placeOnKart(Instance& part, const Driver& d, const SVec3& offset, i32 angle) {
    Instance_PlaceRelative(part, *d.kartInstance, offset);
    Matrix turn{}, turned = part.matrix;
    Matrix_FromAngles(turn, {0, i16(angle & 4095), 0});
    Matrix_Compose(turned, d.kartInstance->matrix, turn);
    // Copies just the nine rotation entries, because the translation set by Instance_PlaceRelative
    // has to stay.
    std::copy(&turned.m[0][0], &turned.m[0][0] + 9, &part.matrix.m[0][0]);
}

void placeFixed(Instance& part, const MaskObject& mask, const SVec3& offset) {
    Matrix_FromAngles(part.matrix, {0, i16(mask.angle & 4095), 0});
    part.matrix.t = {mask.place.x + offset.x, mask.place.y + offset.y, mask.place.z + offset.z};
}

void place(Instance& part, const MaskObject& mask, const SVec3& offset) {
    if (mask.flags & FixedPlace)
        placeFixed(part, mask, offset);
    else
        placeOnKart(part, *mask.driver, offset, mask.angle);
}

// A full turn is 4096, and the sine is 4096 for 1.0: angle 1024 with radius 64 gives x = 64 and z
// = 0.
SVec3 onCircle(i32 angle, i32 radius, i32 height) { return {i16(Math_Sin(angle) * radius / One), i16(height), i16(Math_Cos(angle) * radius / One)}; }

i32 bobbingHeight() {
    constexpr i32 Bob = 16, Period = 24;  // Period: in 1/30 s
    // Swings by 16 around 48, so between 32 and 64. frames() converts the period to the current
    // frame rate, so that a swing takes 0.8 s at any rate.
    return OverKart - Bob + Math_Cos(Game().frameCount % frames(Period) * One / frames(Period)) * Bob / One;
}

void stopProtecting(Thread* thread, MaskObject& mask) {
    Driver& d = *mask.driver;
    // dismissMask may have dropped this mask already, and the driver may have a new one. The old
    // mask must not take away the new one's pointer or its MaskOn.
    if (d.maskObject.get() != thread) return;
    d.maskObject = nullptr;
    d.kartFlags &= ~KartFlag::MaskOn;
}

void leave(Thread* thread) {
    constexpr i32 Shrink = 256, Fade = 512, End = 512;
    MaskObject& mask = *Thread_Object<MaskObject>(thread);
    Instance& face = *thread->instance;
    Instance* const beam = mask.beam;
    // The circle closes by 4 units for each 32 ticks: at leaving = 256 the radius is 64 - 32 = 32,
    // and at 512 it is 0, just as the scale runs out. The clamp of leaving to End keeps the radius
    // from going negative.
    place(face, mask, onCircle(mask.angle, Radius - mask.leaving / 32 * 4, OverKart));
    mask.angle = i16(mask.angle - perFrame(TurnStep));
    Instance_SetScale(face, std::max(face.scale[0] - perFrame(Shrink), 0));
    if (beam) {
        place(*beam, mask, {0, OverKart, 0});
        Instance_SetScale(*beam, std::max(beam->scale[0] - perFrame(Shrink), 0));
        beam->fade = i16(std::min(beam->fade + perFrame(Fade), One));
    }
    // Tested before leaving grows, so the mask is still placed once with radius 0 before its
    // thread dies.
    if (mask.leaving >= End) {
        if (beam) Instance_Release(beam);
        mask.beam = nullptr;
        thread->flags |= ThreadFlag::Dead;
    }
    mask.leaving = i16(std::min(mask.leaving + Game().frameTicks, End));
}
}  // namespace

void Mask_Leave(Thread* thread) { leave(thread); }

void Mask_Update(Thread* thread) {
    MaskObject& mask = *Thread_Object<MaskObject>(thread);
    Instance& face = *thread->instance;
    Instance* const beam = mask.beam;
    lookLikeKart(face, *mask.driver);
    if (beam) lookLikeKart(*beam, *mask.driver);
    place(face, mask, onCircle(mask.angle, Radius * mask.size / One, bobbingHeight()));
    if (beam) {
        place(*beam, mask, {0, OverKart, 0});
        Anim_Loop(*beam);
    }
    mask.angle = i16(mask.angle - perFrame(TurnStep));
    // Tested before the time is counted down, so a mask whose time was set to 0 from outside, as
    // dismissMask does, begins to leave at its next update.
    if (mask.timeLeft == 0) {
        stopProtecting(thread, mask);
        Thread_SwitchUpdate(thread, callback<Mask_Leave>);
        return;
    }
    mask.timeLeft = std::max(mask.timeLeft - Game().frameTicks, 0);
    for (Instance* const part : {&face, beam}) {
        if (!part) continue;
        part->flags &= ~InstanceFlag::Hidden;
        Instance_SetScale(*part, mask.size);
    }
}

namespace {
constexpr i32 Time = 7680, JuicedTime = 11520;  // 8 and 12 seconds in ticks
constexpr i32 CarryTicks = 960;
constexpr i32 CarryHeight = 0x4000, Sinks = CarryHeight / (CarryTicks / 32);  // both in 1/256 of a world unit; Sinks: how far the kart sinks in 1/30 s
constexpr i32 ReleaseTurbo = 960, EarlyFire = 32, LateFire = 128;

Thread* birth(Driver& d, bool helper) {
    const i32 model = helper ? Model::HelperMask : Model::VillainMask;
    Instance* const mask = BirthWithThread(model, "mask", ThreadFlag::SmallStack, Bucket::Other, callback<Mask_Update>, sizeof(MaskObject), nullptr);
    if (!mask) {
        ApLog_Print("[AP POOL] Mask weapon birth NULL (crash averted)\n");
        return nullptr;
    }
    MaskObject& object = *Thread_Object<MaskObject>(mask->thread);
    object = {};
    mask->thread->destroy = callback<Instance_ReleaseWithThread>;
    object.driver = &d;
    object.size = 4096;
    // The mask works without its beam, so a failed birth here is only logged; the update functions
    // test the beam for null.
    object.beam = Effect_AddPart(Model::MaskBeam, "zenobeam1", mask->thread);
    if (!object.beam) ApLog_Print("[AP POOL] Mask beam birth NULL (crash averted)\n");
    return mask->thread;
}

bool hasMask(const Driver& d) {
    const Thread* const mask = d.maskObject;
    return mask && !(mask->flags & ThreadFlag::Dead);
}
// One byte holds the bits of ids 0 to 7; id 3 gives 8.
u8 bitOf(const Driver& d) { return u8(1 << (d.driverId & 7)); }
void dismissMask(Driver& d) {
    // The mask isn't killed at once: with no time left, it goes through Mask_Leave and shrinks.
    if (hasMask(d)) Thread_Object<MaskObject>(d.maskObject)->timeLeft = 0;
    d.maskObject = nullptr;
}
}  // namespace

bool Mask_Strikes(const Driver& owner, const Driver& victim) {
    if (!hasMask(owner)) return true;
    MaskObject& mask = *Thread_Object<MaskObject>(owner.maskObject);
    const u8 before = mask.struck;
    // The result is true only if the bit is new. For a victim with id 3, the first touch turns
    // struck from 0 to 8 and counts; the next finds 8 again and doesn't, until Mask_EndTouches
    // clears the bit.
    mask.struck |= bitOf(victim);
    return mask.struck != before;
}

void Mask_EndTouches(const Driver& victim) {
    for (const Ptr<Driver>& owner : Game().drivers)
        if (owner && hasMask(*owner)) Thread_Object<MaskObject>(owner->maskObject)->struck &= u8(~bitOf(victim));
}

Thread* Kart_BirthMaskWeapon(Driver* driver, bool withSound) {
    Driver& d = *driver;
    const bool helper = Driver_HasHelperMask(d.driverId);
    if (!hasMask(d)) d.maskObject = birth(d, helper);
    if (!d.maskObject) return nullptr;
    MaskObject& object = *Thread_Object<MaskObject>(d.maskObject);
    // The time is set, not added: a second mask during the first gives the full time again, never
    // more.
    object.timeLeft = Kart_IsJuiced(d) ? JuicedTime : Time;
    d.kartFlags |= KartFlag::MaskOn;
    if (withSound && !(Game().gameMode & GameMode::Hub)) Kart_PlaySound(d, helper ? Sound::HelperMask : Sound::VillainMask);
    return d.maskObject;
}

void Kart_UseMask(Thread* thread, Driver* driver) {
    Driver& d = *driver;
    Driver_PlaceAtSpawn(d, d.quadUnder);
    Kart_EnterCarriedState(thread, driver);
    d.stateTimer = CarryTicks;
    // Must follow Driver_PlaceAtSpawn, so that the height is added to the new place: 0x4000 / 256
    // = 64 world units above it.
    d.position.y += CarryHeight;
    if (!(Game().gameMode & GameMode::Hub)) Kart_BirthMaskWeapon(driver, false);
    d.kartFlags &= ~KartFlag::MaskOn;  // a mask that carries a kart doesn't protect the kart
}

// Lowers the kart until the mask lets go. A driver who began to hold the gas button less than half a second before that gets a boost.
void MaskWeapon_Update(Thread* thread, Driver* driver) {
    Driver& d = *driver;
    const i32 ticks = Game().frameTicks;
    // Sinks is 16384 / 30 = 546, so over the 960 ticks the kart comes down by about the 16384 that
    // Kart_UseMask added.
    d.position.y -= Sinks * ticks / 32;
    // Keeps the two positions equal, so that the lowering doesn't show up as a difference between
    // them.
    d.previousPosition = d.position;
    d.stateTimer = i16(std::max(d.stateTimer - ticks, 0));
    const bool gas = d.gasInput > 0;
    // Counts how long the gas has been held without a break; letting go for one frame starts again
    // from 0.
    d.maskGasTicks = i16(gas ? std::min(d.maskGasTicks + ticks, CarryTicks) : 0);
    if (d.stateTimer > 0) return;
    if (!(d.kartFlags & KartFlag::MaskOn)) dismissMask(d);  // if the driver has got a mask as a weapon meanwhile, the mask stays
    Driver_EnterDrivingState(thread, driver);
    constexpr i32 Close = 160, Far = 480;
    // 100 ticks give LateFire and 300 give EarlyFire. From 480 on there is no boost, so holding
    // the gas all the way down gains nothing.
    if (d.maskGasTicks > 0 && d.maskGasTicks < Far) Kart_AddTurbo(driver, ReleaseTurbo, 0, d.maskGasTicks < Close ? LateFire : EarlyFire);
    d.maskGasTicks = 0;
}
