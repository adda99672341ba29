// Names of the seed's checks.
#pragma once
#include "core/types.h"
#include <string>

struct CheckLabel {
    std::string name, kind;  // for example "Zyrox Outpost: Item Box 3" and "box"; both empty: unknown check
};
const CheckLabel& ContentPlan_CheckLabel(i64 location);
