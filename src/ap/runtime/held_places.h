// Places that the player holds in a running race: whoever keeps one for half a second has earned its rung of the podium.
#pragma once
#include "core/types.h"

struct HeldPlaces {
    static constexpr i32 HoldMs = 500, None = 99;
    i32 live = -1;                   // from 1; -1 outside of races
    i32 candidate = -1, heldMs = 0;  // the place that may count soon, and for how long it was kept
    i32 best = None;
    bool countdownSeen = false;

    bool step(i32 place, i32 elapsedMs);  // true: a better place than ever was held long enough
};
const HeldPlaces& HeldPlaces_Get();
