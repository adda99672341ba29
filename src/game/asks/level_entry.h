// What the multiworld needs to know when a level is asked for, and the seed's entry that is being raced.
#pragma once
#include "core/types.h"

struct RaceEntryContext;

// Answered in ap/runtime/race_entry.cpp
// The entry of the seed's plan that is being raced.
const RaceEntryContext* ApEntry_CurrentRaceEntry();  // null outside such a race

void RaceEntry_OnLevelRequest(i32 level);
