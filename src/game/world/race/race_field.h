// Chooses the opponents in a one-player race, and finds those whose models the usual pack lacks.
#pragma once
#include "core/types.h"

#include <vector>

struct ArchiveDirectory;

// seats: the character of each seat. Seat 0 is the player's and doesn't change. field: the characters of the opponents.
void Field_SeatEverybodyElse(i16 (&seats)[8]);
void Field_Shuffle(i16 (&seats)[8], u32 (&rng)[2]);  // seats 1 to 7
bool Field_IsExtra(i32 character, i32 player);       // true: the player's pack lacks this character's model
std::vector<i32> Field_Extras(const std::vector<i32>& field, i32 player);
void Field_SeatGuest(std::vector<i32>& field, i32 guest, i32 player);  // the guest replaces one of the opponents; guest: character, -1 none
i32 Field_StandIn(i32 (&field)[5], i32 player);  // replaces the player's character in `field` by a free one; returns its index, -1: nothing was replaced

// Chooses the opponents, as a seed or a custom event wants them. Queues the models that the pack lacks, but not the pack itself.
void Field_Draw(const ArchiveDirectory* archive);
