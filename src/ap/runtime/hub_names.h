// Names of the hubs and of the places that their pads lead to.
#pragma once
#include "core/types.h"
#include <string>

struct PlanPad;

std::string ApHub_DestinationName(const PlanPad& pad);  // "?" for an unknown destination
std::string ApHub_Name(i32 hub);                        // hub: index in Hubs
