// Where tracks come from: for the player, who may have several builds of one, and for files that others make seeds from.
#pragma once
#include "solo/track_list.h"
#include <map>

// Adds to the names of a track's builds what tells them apart. The locators say where a build comes from, by its id.
void SoloTracks_LabelDuplicateBuilds(std::vector<SoloTrackEntry>& tracks, const std::map<std::string, nlohmann::json>& locators);
std::string SoloTracks_SourceList();  // of all tracks that anybody can have, as JSON for the runtime
