// Records of threads that the game's logic and the drawing code share: explosions, spiders, copies of dropped weapons, and warp pads.
#pragma once
#include "game/engine/thread.h"

struct Driver;

struct BurstObject {  // explosion of a bomb, a missile or a thrown shield
    Ptr<Instance> shockwave, lead, second;
};
struct BlowupObject {  // explosion of a TNT or nitro crate
    Ptr<Instance> shockwave, blowup;
    u32 spare;
};
static_assert(sizeof(BurstObject) == 12 && sizeof(BlowupObject) == 12);

struct SpiderObject {
    i16 state, number, startDelay, pad6;
    i32 frame;  // time in the present state, in 1/30 s
    Ptr<Instance> shadow;
};
static_assert(sizeof(SpiderObject) == 16);

struct FollowerObject {  // copy of a weapon that a fast kart has just dropped. For a moment the kart's driver sees the copy, and everybody else the weapon
    i32 framesLeft;
    Ptr<Driver> driver;
    Ptr<Thread> weapon;
    i32 weaponSerial;  // Thread::serial of `weapon`; if the thread has another serial now, the weapon is gone
    SVec3 weaponPosition;
    i16 pad22;
};
static_assert(sizeof(FollowerObject) == 24);

struct WarpPadNumber {  // first bytes of a warp pad's thread object, as the drawing code reads them
    u8 digits[2];       // always 0, since a pad shows its number as text
};
