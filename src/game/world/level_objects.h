// Objects of a level that live as threads of their own.
#pragma once
#include "game/engine/thread.h"

struct RingFlash {  // a ring that flashes up where something happened
    i32 frame;
    SVec3 point;
    i16 pad;
};
static_assert(sizeof(RingFlash) == 12);

Thread* RingFlash_Birth(const SVec3& point);  // null when the pools are empty
void RingFlash_Update(Thread* thread);
