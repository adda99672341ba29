// After an update of a track its older revisions go, but for those that somebody still needs: a room, or the track's relic race.
#pragma once
#include "tracks/store/manifest.h"

int OlderRevisions_Remove(const std::string& assets, const std::string& newPin);  // how many; in a job
