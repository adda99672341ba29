// Where the track service has the tracks of the seed. Asked every frame by the lists of missing tracks, so the answers are kept.
#pragma once
#include "tracks/registry/track_registry.h"

enum class SeedTrackOrigin { None, FoundWhileChecking, Found, NoRegistryYet, NoRegistry, NotListed, NotAtTheService, OtherRevision };
// The position is that of the track's package in the seed's plan.
SeedTrackOrigin Registry_RelicTargetsCached(i32 position, const TrackFilePair& files, DedavProvenance& provenance);
