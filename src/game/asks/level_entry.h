// The race of a seed that the player has entered from a pad or a garage.
#pragma once
#include "core/types.h"

struct RaceEntryContext;

// Answered in ap/runtime/race_entry.cpp
const RaceEntryContext* ApEntry_CurrentRaceEntry();  // null outside of a seed's races

void RaceEntry_OnLevelRequest(i32 level);
