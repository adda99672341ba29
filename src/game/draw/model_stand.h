// A model that turns at a place of the screen, seen a little from above wherever that place is.
#pragma once
#include "core/types.h"

struct Instance;

struct StandPlace {
    i32 x, y;  // from the middle of the screen
    i32 depth;
    i32 angle;
};
void ModelStand_Place(Instance& instance, const StandPlace& place);
