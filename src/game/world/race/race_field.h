// The opponents of one player's race, and which of them need a model that the usual pack does not have.
#pragma once
#include "core/types.h"

#include <vector>

struct ArchiveDirectory;

// Characters by seat; seat 0 is the player's and stays.
void Field_SeatEverybodyElse(i16 (&seats)[8]);
void Field_Shuffle(i16 (&seats)[8], u32 (&rng)[2]);  // seats 1 to 7
bool Field_IsExtra(i32 character, i32 player);       // has no model in the player's pack
std::vector<i32> Field_Extras(const std::vector<i32>& field, i32 player);
void Field_SeatGuest(std::vector<i32>& field, i32 guest, i32 player);  // in place of whoever is missed least
i32 Field_StandIn(i32 (&field)[5], i32 player);                        // for the player, who can't be his own rival; its slot, -1 none

// What a seed or a custom event makes of the field. Queues the models of extras, never the pack itself.
void Field_Draw(const ArchiveDirectory* archive);
