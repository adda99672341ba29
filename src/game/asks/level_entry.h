// The race of a seed that the player has entered.
#pragma once
#include "core/types.h"

struct RaceEntryContext;

// Answered in ap/runtime/race_entry.cpp
const RaceEntryContext* ApEntry_CurrentRaceEntry();  // null outside of a seed's races, and in a single race against a boss

void RaceEntry_OnLevelRequest(i32 level);
