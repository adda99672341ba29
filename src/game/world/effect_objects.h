// Objects of the threads whose instances the effect passes show, hide or draw.
#pragma once
#include "game/engine/thread.h"

struct Driver;

struct BurstObject {  // explosion of a bomb or missile
    Ptr<Instance> shockwave, lead, second;
};
struct BlowupObject {  // of a crate
    Ptr<Instance> shockwave, blowup;
    u32 spare;
};
static_assert(sizeof(BurstObject) == 12 && sizeof(BlowupObject) == 12);

struct SpiderObject {
    i16 state, number, startDelay, pad6;
    i32 frame;             // of the state
    Ptr<Instance> shadow;  // on the ground under it
};
static_assert(sizeof(SpiderObject) == 16);

struct FollowerObject {  // copy of a dropped weapon, for the eyes of its driver
    i32 framesLeft;
    Ptr<Driver> driver;
    Ptr<Thread> weapon;
    i32 weaponSerial;  // the weapon is gone when its thread has another one
    SVec3 weaponPosition;
    i16 pad22;
};
static_assert(sizeof(FollowerObject) == 24);

struct WarpPadNumber {  // begins the object of a warp pad
    u8 digits[2];       // 1 to 8; 0 none
};
