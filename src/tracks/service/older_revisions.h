// After a revision of a track was installed, removes other revisions that are no longer needed.
#pragma once
#include "tracks/store/manifest.h"

// For jobs. Returns the number of removed revisions. newPin: the new revision, which stays; uuids: `TrackPage_PackageUuids` of the track.
int OlderRevisions_Remove(const std::string& assets, const std::string& newPin, const std::vector<std::string>& uuids);
