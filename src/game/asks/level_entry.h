// What a level that is asked for or loaded means to a room of the multiworld, and what it brings into the level.
#pragma once
#include "core/types.h"

struct CollNode;
struct CollQuery;
struct RaceEntryContext;
using CollLeaf = void(CollNode& leaf, CollQuery& query);

// The entry of the seed's content that is being raced.
const RaceEntryContext* ApEntry_CurrentRaceEntry();  // null outside such a race

// The letter challenge that the multiworld armed for one track.
void ApTrial_ForgetUnlessLevel(i32 level);  // at every request for a level

// The race that a room of the multiworld lets the player enter.
void RaceEntry_OnLevelRequest(i32 level);

// What the multiworld puts into a level is solid, too: its colliders are offered to every search of the level.
void ApContent_OfferColliders(CollLeaf* leafTest, CollQuery& query);
