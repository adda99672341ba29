// What the registry and the list of permissions ask about the seed that is played.
#pragma once
#include "core/types.h"

// Answered in ap/runtime/needed_tracks.cpp
u64 SeedNeeds_Binding();           // changes whenever another seed or room is joined; 0 without a seed
bool SeedNeeds_HasMissingTrack();  // one of its custom tracks is not ready to be raced
