// Finds out which installed tracks new Play Solo seeds can have, and makes a descriptor of each: a JSON text that tells the runtime about the track. If a track
// is installed several times, only one install is offered.
#pragma once
#include "solo/publication.h"
#include "tracks/registry/registry_file.h"

// Scans all packages, or only `package`, which was just installed. Reads files; a scan of all packages may also wait 3 seconds for the track registry.
StorePublication SoloInstalls_Scan(const std::string& assets, const std::string& package = {});  // throws if its job is stopped
std::string SoloInstalls_RelicOnlyDocument(const std::vector<PinnedTrackRevision>& pairs);
// of several installs of a track, keeps one in `publication` and leaves out the others
void SoloInstalls_ChooseInstalls(StorePublication& publication, const std::string& assets);
