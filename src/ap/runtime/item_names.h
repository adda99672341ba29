// Short names of the multiworld's items, and all checks that a race of the seed holds.
#pragma once
#include "core/types.h"
#include <string>
#include <vector>

struct PlanPad;

std::string ApItem_FormatName(i64 item);  // "DAX BOOST+"; empty for an item that the room names better

struct NamedLocation {
    i64 location;
    std::string name;  // "TROPHY RACE"
};
using ApCheckList = std::vector<NamedLocation>;
inline constexpr std::size_t MostNamedLocations = 70;

// Only locations of the slot, each once.
void NamedLocationList_Add(ApCheckList& list, i64 location, std::string name);
void NamedLocationList_AddEntryBoxes(const PlanPad& pad, ApCheckList& list);
ApCheckList ApCheck_BuildPadCheckList(const PlanPad& pad, i32 leg);  // leg of a cup, from 0
ApCheckList ApCheck_BuildBossCheckList(i32 encounter);               // PlanEncounter
