// What Play Solo makes of the installed packages: which can be offered to a seed, with which descriptor, and which copies stay out.
#pragma once
#include "solo/publication.h"
#include "tracks/registry/registry_file.h"

// All packages, or one that was just installed. Waits for files, and without a package also a little for the track registry.
StorePublication SoloInstalls_Scan(const std::string& assets, const std::string& package = {});  // throws when its job is told to stop
std::string SoloInstalls_RelicOnlyDocument(const std::vector<PinnedTrackRevision>& pairs);
void SoloInstalls_ChooseInstalls(StorePublication& publication, const std::string& assets);  // of several copies of a track
