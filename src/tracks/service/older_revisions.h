// Removes a track's older revisions after an update, except for those that a room or the track's relic race still needs.
#pragma once
#include "tracks/store/manifest.h"

// Only for jobs. Returns the number of removed revisions. uuids: TrackPage_PackageUuids of the track.
int OlderRevisions_Remove(const std::string& assets, const std::string& newPin, const std::vector<std::string>& uuids);
