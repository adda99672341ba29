// The checks of the seed by the names that its room has for them.
#pragma once
#include "core/types.h"
#include <string>

struct CheckLabel {
    std::string name, kind;  // "Zyrox Outpost: Item Box 3", "box"; empty where the plan that is bound has no such check
};
const CheckLabel& ContentPlan_CheckLabel(i64 location);
