// Where custom tracks come from.
#pragma once
#include "solo/track_list.h"
#include <map>

// If a track has several builds, adds for example "Dedav" or some digits to their names. `locators`: where each build comes from, by its id.
void SoloTracks_LabelDuplicateBuilds(std::vector<SoloTrackEntry>& tracks, const std::map<std::string, nlohmann::json>& locators);
std::string SoloTracks_SourceList();  // where known tracks can be downloaded, as JSON for the runtime
