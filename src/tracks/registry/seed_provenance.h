// Finds the seed's tracks at the track service. The lists of missing tracks ask in every frame, so the answers are kept.
#pragma once
#include "tracks/registry/track_registry.h"

enum class SeedTrackOrigin { None, FoundWhileChecking, Found, NoRegistryYet, NoRegistry, NotListed, NotAtTheService, OtherRevision };
// position: place of the track's package in the seed's plan.
SeedTrackOrigin Registry_RelicTargetsCached(i32 position, const TrackFilePair& files, DedavProvenance& provenance);
