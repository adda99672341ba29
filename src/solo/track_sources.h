// Where tracks come from: to tell several builds of a track apart, and for YAML files from which others generate seeds.
#pragma once
#include "solo/track_list.h"
#include <map>

// If a track has several builds, adds a distinguishing text to their names, for example "Dedav" or some digits of a digest. `locators`: where each build comes
// from, by its id in the list.
void SoloTracks_LabelDuplicateBuilds(std::vector<SoloTrackEntry>& tracks, const std::map<std::string, nlohmann::json>& locators);
std::string SoloTracks_SourceList();  // where known tracks can be downloaded, as JSON for the runtime
