// Names of the hubs and of the places that their pads lead to.
#pragma once
#include "core/types.h"
#include <string>

std::string ApHub_DestinationName(i32 destination);  // destination: number of a level or cup, from ContentPlan_MapPad. Returns "?" for an unknown destination
std::string ApHub_Name(i32 hub);                     // hub: index in Hubs
