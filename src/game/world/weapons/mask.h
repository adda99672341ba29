// The mask that rides with a kart: it protects who uses it as a weapon, and carries back who has fallen off the track.
#pragma once
#include "game/engine/driver.h"

struct MaskObject {    // object of the mask's thread; the thread's instance is the mask
    i16 angle, flags;  // angle of its way around the kart; flags 1: stays at a fixed place
    SVec3 place;
    u8 struck, pad;  // struck: whom it has hit, a bit each, until he drives again
    i32 timeLeft;    // ticks
    i16 size;        // of the circle and of both instances, 4096 = 1.0
    i16 leaving;     // 0 to 512
    Ptr<Instance> beam;
    Ptr<Driver> driver;
};
static_assert(sizeof(MaskObject) <= 60);

Thread* Kart_BirthMaskWeapon(Driver* driver, bool withSound);  // or more time for the one it has; null when the pools are empty
void Kart_UseMask(Thread* thread, Driver* driver);             // carries the kart to its place on the track
bool Mask_Strikes(const Driver& owner, const Driver& victim);  // false while both still touch from the last time
void Mask_EndTouches(const Driver& victim);                    // he drives again
void MaskWeapon_Update(Thread* thread, Driver* driver);        // DriverSlot::StateStep of a kart that is being carried
void Mask_Update(Thread* thread);                              // circles the kart while time is left
void Mask_Leave(Thread* thread);                               // shrinks and rises away
