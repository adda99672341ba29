// What a level that is asked for or loaded means to a room of the multiworld, and what it brings into the level.
#pragma once
#include "core/types.h"

struct RaceEntryContext;

// Answered in ap/runtime/race_entry.cpp
// The entry of the seed's content that is being raced.
const RaceEntryContext* ApEntry_CurrentRaceEntry();  // null outside such a race

// The race that a room of the multiworld lets the player enter.
void RaceEntry_OnLevelRequest(i32 level);
