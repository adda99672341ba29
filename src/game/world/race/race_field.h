// Chooses the opponents in a one-player race.
#pragma once
#include "core/types.h"

#include <vector>

struct ArchiveDirectory;

// In these functions `seats` has the character of each seat, with the player in seat 0, and `field` the characters of the opponents.
void Field_SeatEverybodyElse(i16 (&seats)[8]);
void Field_Shuffle(i16 (&seats)[8], u32 (&rng)[2]);  // puts the characters of seats 1 to 7 in random order
bool Field_IsExtra(i32 character, i32 player);       // true: the character's model needs a file of its own
std::vector<i32> Field_Extras(const std::vector<i32>& field, i32 player);
// Puts `guest` in the place of an opponent, unless the guest races already or is -1.
void Field_SeatGuest(std::vector<i32>& field, i32 guest, i32 player);
// replaces the player's character in `field` by a free one; returns the index of the changed entry, -1: nothing was replaced
i32 Field_StandIn(i32 (&field)[5], i32 player);

// Seats the opponents that the seed chooses, else other standard racers. Queues the models that the pack lacks, but not the pack itself.
void Field_Draw(const ArchiveDirectory* archive);
