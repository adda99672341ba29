// Places a model at a position on the screen, seen from slightly above.
#pragma once
#include "core/types.h"

struct Instance;

struct StandPlace {
    i32 x, y;  // from the middle of the screen
    i32 depth;
    i32 angle;
};
void ModelStand_Place(Instance& instance, const StandPlace& place);
