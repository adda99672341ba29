// What the registry and the list of permissions need to know of the seed that is played.
#pragma once
#include "core/types.h"

// Answered in ap/runtime/needed_tracks.cpp
// a number for the seed that is played: changes when another room is joined, but not when a lost connection comes back; 0 without a seed
u64 SeedNeeds_Binding();
bool SeedNeeds_HasMissingTrack();  // true: a custom track of the seed can't be raced yet, for example because its files are missing
