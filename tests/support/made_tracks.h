// Custom tracks for tests, and their entries in the publisher's lists.
#pragma once
#include "tests/support/publisher_peers.h"
#include "tracks/store/package_folder.h"

const std::vector<PackageHolder>& MadeTracks();  // empty if the generator fails

PeerTrack MadeTrack_AtTheService(int number);  // the track as the track service would offer it; `number`: index in `MadeTracks`
// the publisher's list of tracks with only these tracks, under the keys "made-track-0" and so on
nlohmann::json MadeTracks_Registry(const std::vector<PeerTrack>&);
nlohmann::json MadeTracks_Consent(const std::vector<PeerTrack>&);
