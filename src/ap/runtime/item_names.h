// Short names of the multiworld's items, and lists of all checks that a race of the seed has.
#pragma once
#include "core/types.h"
#include <string>
#include <vector>

struct PlanPad;

std::string ApItem_FormatName(i64 item);  // for example "DAX BOOST+"; empty if the room has a better name

struct NamedLocation {
    i64 location;
    std::string name;  // for example "TROPHY RACE"
};
using ApCheckList = std::vector<NamedLocation>;
inline constexpr std::size_t MostNamedLocations = 70;

// Only adds locations of the slot, and each only once.
void NamedLocationList_Add(ApCheckList& list, i64 location, std::string name);
void NamedLocationList_AddEntryBoxes(const PlanPad& pad, ApCheckList& list);
ApCheckList ApCheck_BuildPadCheckList(const PlanPad& pad, i32 leg);  // leg: of a cup, from 0
ApCheckList ApCheck_BuildBossCheckList(i32 encounter);               // encounter: its number as in PlanEncounter
