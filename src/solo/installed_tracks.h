// Decides which installed packages Play Solo offers to a seed, with which descriptor, and which copies are left out.
#pragma once
#include "solo/publication.h"
#include "tracks/registry/registry_file.h"

// Scans all packages, or one that was just installed. Reads files, and without a package also waits a short time for the track registry.
StorePublication SoloInstalls_Scan(const std::string& assets, const std::string& package = {});  // throws if its job is stopped
std::string SoloInstalls_RelicOnlyDocument(const std::vector<PinnedTrackRevision>& pairs);
void SoloInstalls_ChooseInstalls(StorePublication& publication, const std::string& assets);  // chooses among several copies of a track
