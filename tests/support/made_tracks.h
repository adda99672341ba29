// The custom tracks that `testdisc --packages` makes, and their entries in the publisher's lists.
#pragma once
#include "tests/support/publisher_peers.h"
#include "tracks/store/package_folder.h"

const std::vector<PackageHolder>& MadeTracks();  // three tracks, sorted by title: Barley Brow, Coral Lagoon, Neon Mile; made only once

PeerTrack MadeTrack_AtTheService(int number);                       // number: from 0
nlohmann::json MadeTracks_Registry(const std::vector<PeerTrack>&);  // contains all of them, with the keys "made-track-0" and so on
nlohmann::json MadeTracks_Consent(const std::vector<PeerTrack>&);
