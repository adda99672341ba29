// Looks up in the registry where the track service has the files of the seed's tracks. The results are kept until the registry or the seed changes.
#pragma once
#include "tracks/registry/track_registry.h"

enum class SeedTrackOrigin { None, FoundWhileChecking, Found, NoRegistryYet, NoRegistry, NotListed, NotAtTheService, OtherRevision };
// Fills `provenance` only if the result is Found or FoundWhileChecking. position: index of the track's package in the seed's plan.
SeedTrackOrigin Registry_RelicTargetsCached(i32 position, const TrackFilePair& files, DedavProvenance& provenance);
