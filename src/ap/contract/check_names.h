// Names of the seed's checks, as its room shows them.
#pragma once
#include "core/types.h"
#include <string>

struct CheckLabel {
    std::string name, kind;  // for example "Zyrox Outpost: Item Box 3" and "box"; both are empty without a seed that has this check
};
const CheckLabel& ContentPlan_CheckLabel(i64 location);
