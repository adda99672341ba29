// Objects that the multiworld adds to a track that lacks them: crates, time crates and letters, and the crystals of an arena.
#pragma once
#include "ap/contract/track_fill.h"

// Sets the objects that are added to a custom track when it is played without a seed. They apply until the next call; an empty `fill` adds none.
void TrackFill_SetOffline(TrackFill fill, std::string trackName);
