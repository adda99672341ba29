// Objects that a track lacks for its race and the multiworld adds: crates, time crates and letters, and the crystals of an arena.
#pragma once
#include "ap/contract/track_fill.h"

// Sets the fill of a custom track that is raced without a seed. It applies until the next call; an empty fill ends it.
void TrackFill_SetOffline(TrackFill fill, std::string trackName);
