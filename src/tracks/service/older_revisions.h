// Removes a track's other revisions after one was installed, except for those that are still needed.
#pragma once
#include "tracks/store/manifest.h"

// For jobs. Returns the number of removed revisions. newPin: the revision that stays; uuids: `TrackPage_PackageUuids` of the track.
int OlderRevisions_Remove(const std::string& assets, const std::string& newPin, const std::vector<std::string>& uuids);
