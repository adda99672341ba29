// Objects that the program adds to a track that lacks them: crates, time crates and letters, and the crystals of an arena.
#pragma once
#include "ap/contract/track_fill.h"

// For custom tracks without a seed. An empty `fill` adds nothing.
void TrackFill_SetOffline(TrackFill fill, std::string trackName);
