// Names of the hubs and of the places that their pads lead to.
#pragma once
#include "core/types.h"
#include <string>

std::string ApHub_DestinationName(i32 destination);  // destination: as ContentPlan_MapPad returns it. Returns "?" for an unknown destination
std::string ApHub_Name(i32 hub);                     // hub: index in Hubs
