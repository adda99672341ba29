// The mask that rides with a kart: it protects who uses it as a weapon, and carries back who has fallen off the track.
#pragma once
#include "game/engine/driver.h"

struct MaskObject {    // object of the mask's thread; the thread's instance is the mask
    i16 angle, flags;  // angle of its way around the kart; flags 1: stays at a fixed place
    SVec3 place;
    i16 pad;
    i32 timeLeft;  // ticks
    i16 size;      // of the circle and of both instances, 4096 = 1.0
    i16 leaving;   // 0 to 512
    Ptr<Instance> beam;
    Ptr<Driver> driver;
};
static_assert(sizeof(MaskObject) <= 60);

Thread* Kart_BirthMaskWeapon(Driver* driver, bool withSound);  // or more time for the one it has; null when the pools are empty
void Kart_UseMask(Thread* thread, Driver* driver);             // carries the kart to its place on the track
void MaskWeapon_Update(Thread* thread, Driver* driver);        // DriverSlot::StateStep of a kart that is being carried
void Mask_Update(Thread* thread);                              // circles the kart while time is left
void Mask_Leave(Thread* thread);                               // shrinks and rises away
