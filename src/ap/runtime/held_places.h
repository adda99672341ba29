// Places that the player holds in a running race. Some podium checks are earned by holding a place for half a second.
#pragma once
#include "core/types.h"

struct HeldPlaces {
    static constexpr i32 HoldMs = 500, None = 99;
    i32 live = -1;                   // current place from 1; -1 while the player isn't racing, also during a pause
    i32 candidate = -1, heldMs = 0;  // the place that is being held, and for how long
    i32 best = None;
    bool countdownSeen = false;

    bool step(i32 place, i32 elapsedMs);  // true: a place was held for `HoldMs`, and is the new `best`
};
const HeldPlaces& HeldPlaces_Get();
