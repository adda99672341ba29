// Short names of the multiworld's items, and lists of the checks behind a pad or a boss's garage.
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

// Ignores a location that the player's slot doesn't have or that is in the list already. Also ignores every location once the list has `MostNamedLocations`
// entries.
void NamedLocationList_Add(ApCheckList& list, i64 location, std::string name);
void NamedLocationList_AddEntryBoxes(const PlanPad& pad, ApCheckList& list);
ApCheckList ApCheck_BuildPadCheckList(const PlanPad& pad, i32 leg);  // `leg`: the race of a cup, from 0, whose own checks are wanted, too; -1: none
ApCheckList ApCheck_BuildBossCheckList(i32 encounter);               // `encounter`: index in ContentPlan::encounters
