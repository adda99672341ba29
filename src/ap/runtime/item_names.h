// Short names of the multiworld's items and checks.
#pragma once
#include "core/types.h"
#include <string>
#include <vector>

struct PlanPad;

std::string ApItem_FormatName(i64 item);  // for example "DAX BOOST+"; empty: use the room's name for the item

struct NamedLocation {
    i64 location;
    std::string name;  // for example "TROPHY RACE"
};
using ApCheckList = std::vector<NamedLocation>;
inline constexpr std::size_t MostNamedLocations = 70;

// Adds nothing if the list has the location already, if the list is full, or if the player's slot doesn't have the location.
void NamedLocationList_Add(ApCheckList& list, i64 location, std::string name);
void NamedLocationList_AddEntryBoxes(const PlanPad& pad, ApCheckList& list);
ApCheckList ApCheck_BuildPadCheckList(const PlanPad& pad, i32 leg);  // `leg`: for a cup, the race whose own checks are added, too, from 0; -1: none
ApCheckList ApCheck_BuildBossCheckList(i32 encounter);               // `encounter`: index in ContentPlan::encounters
