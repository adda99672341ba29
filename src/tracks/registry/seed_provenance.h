// Where the track service has the files of the seed's tracks.
#pragma once
#include "tracks/registry/track_registry.h"

enum class SeedTrackOrigin { None, FoundWhileChecking, Found, NoRegistryYet, NoRegistry, NotListed, NotAtTheService, OtherRevision };
// Found and FoundWhileChecking fill `provenance`. position: index of the track's package in the seed's plan.
SeedTrackOrigin Registry_RelicTargetsCached(i32 position, const TrackFilePair& files, DedavProvenance& provenance);
