// What a track lacks for its race and the multiworld brings along: crates, time crates and letters, and the crystals of an arena.
#pragma once
#include "ap/contract/track_fill.h"

// The fill of a custom track that is raced without a seed; it holds until the next one, and an empty one ends it.
void TrackFill_SetOffline(TrackFill fill, std::string trackName);
