// Shows models in menus.
#pragma once
#include "core/types.h"

struct Instance;

struct StandPlace {
    i32 x, y;  // from the middle of the screen
    i32 depth;
    i32 angle;
};
void ModelStand_Place(Instance& instance, const StandPlace& place);  // seen from slightly above
void ModelStand_ShowKart(Instance& kart, bool hasTyres);             // the driver looks straight ahead
