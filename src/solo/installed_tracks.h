// Finds the installed tracks that new Play Solo seeds can have.
#pragma once
#include "solo/publication.h"
#include "tracks/registry/registry_file.h"

// `package` empty: scans all packages, and may wait 3 seconds for the track registry.
StorePublication SoloInstalls_Scan(const std::string& assets, const std::string& package = {});  // throws if its job is stopped
std::string SoloInstalls_RelicOnlyDocument(const std::vector<PinnedTrackRevision>& pairs);
// leaves out installs that are replaced by another install of the same track revision
void SoloInstalls_ChooseInstalls(StorePublication& publication, const std::string& assets);
