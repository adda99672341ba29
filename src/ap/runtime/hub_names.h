// Names of the hubs and of what their pads lead to.
#pragma once
#include "core/types.h"
#include <string>

std::string ApHub_DestinationName(i32 destination);  // as ContentPlan_MapPad tells it; "?" when nobody knows it
std::string ApHub_Name(i32 hub);                     // 0 to 4
