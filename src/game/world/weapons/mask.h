// The mask beside a kart. It protects a driver who uses it as a weapon, and carries karts back to the track.
#pragma once
#include "game/engine/driver.h"

struct MaskObject {    // object of the mask's thread; the thread's instance is the mask
    i16 angle, flags;  // angle: where on its circle around the kart the mask is; flags 1: the mask stays at `place`
    SVec3 place;
    u8 struck, pad;  // struck: the karts that this mask has hit and that haven't recovered yet, one bit per driverId
    i32 timeLeft;    // ticks
    i16 size;        // scale of the mask, of its beam and of the circle around the kart; 4096 = 1.0
    i16 leaving;     // ticks since the mask began to shrink away, at most 512
    Ptr<Instance> beam;
    Ptr<Driver> driver;
};
static_assert(sizeof(MaskObject) <= 60);

Thread* Kart_BirthMaskWeapon(Driver* driver, bool withSound);  // if the kart already has a mask, that mask's time begins anew; null if no mask could be created
void Kart_UseMask(Thread* thread, Driver* driver);             // the mask begins to carry the kart back to the track
// notes that the owner's mask hits the victim; false if the victim hasn't driven again since this mask last hit it
bool Mask_Strikes(const Driver& owner, const Driver& victim);
void Mask_EndTouches(const Driver& victim);              // call when the victim has recovered and drives again; masks can then hit the victim anew
void MaskWeapon_Update(Thread* thread, Driver* driver);  // DriverSlot::StateStep of a kart that the mask carries
void Mask_Update(Thread* thread);                        // Thread::update until the mask's time is over
void Mask_Leave(Thread* thread);                         // Thread::update when the mask's time is over: the mask shrinks away
