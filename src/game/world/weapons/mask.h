// The mask beside a kart, which protects or carries the kart.
#pragma once
#include "game/engine/driver.h"

struct MaskObject {
    i16 angle, flags;  // angle: on the circle around the kart; flags 1: the mask stays at `place`
    SVec3 place;
    u8 struck, pad;  // struck: the karts that this mask has hit and that haven't recovered yet, one bit per driverId
    i32 timeLeft;    // in ticks
    i16 size;        // 4096 = 1.0
    i16 leaving;     // ticks since the mask began to shrink
    Ptr<Instance> beam;
    Ptr<Driver> driver;
};
static_assert(sizeof(MaskObject) <= 60);

Thread* Kart_BirthMaskWeapon(Driver* driver, bool withSound);  // renews the time of a mask that the kart has already; null: no mask could be created
void Kart_UseMask(Thread* thread, Driver* driver);             // begins the kart's return to the track; outside of hubs, the mask carries the kart
// false: the victim hasn't recovered since this mask's last hit
bool Mask_Strikes(const Driver& owner, const Driver& victim);
void Mask_EndTouches(const Driver& victim);              // call when the victim has recovered
void MaskWeapon_Update(Thread* thread, Driver* driver);  // DriverSlot::StateStep of a kart that the mask carries
void Mask_Update(Thread* thread);
void Mask_Leave(Thread* thread);
