// Removes a track's other revisions after one was installed, even newer ones. Revisions that a room or the track's relic race still needs stay.
#pragma once
#include "tracks/store/manifest.h"

// Only for jobs. Returns the number of removed revisions. newPin: the revision that was installed; uuids: TrackPage_PackageUuids of the track.
int OlderRevisions_Remove(const std::string& assets, const std::string& newPin, const std::vector<std::string>& uuids);
