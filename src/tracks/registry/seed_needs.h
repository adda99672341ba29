// What the registry and the list of permissions need to know of the seed that is played.
#pragma once
#include "core/types.h"

// Answered in ap/runtime/needed_tracks.cpp
u64 SeedNeeds_Binding();           // changes whenever another seed or room is joined; 0 without a seed
bool SeedNeeds_HasMissingTrack();  // true: a custom track of the seed can't be raced yet, for example because its files are missing
