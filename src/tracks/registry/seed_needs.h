// What the registry and the list of permissions need to know of the seed that is played.
#pragma once
#include "core/types.h"

// Answered in ap/runtime/needed_tracks.cpp
u64 SeedNeeds_Binding();           // changes whenever another seed or room is joined; 0 without a seed
bool SeedNeeds_HasMissingTrack();  // true: the check of the seed's custom tracks found one that can't be raced
