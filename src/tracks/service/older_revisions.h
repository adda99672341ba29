// After an update of a track its older revisions are removed, except for those that a room or the track's relic race still needs.
#pragma once
#include "tracks/store/manifest.h"

// Only for jobs. Returns the number of removed revisions. The identifiers are all that packages of the track may have.
int OlderRevisions_Remove(const std::string& assets, const std::string& newPin, const std::vector<std::string>& uuids);
