// After an update of a track its older revisions go, but for those that somebody still needs: a room, or the track's relic race.
#pragma once
#include "tracks/store/manifest.h"

// How many; in a job. The identifiers are all that packages of the track may have.
int OlderRevisions_Remove(const std::string& assets, const std::string& newPin, const std::vector<std::string>& uuids);
