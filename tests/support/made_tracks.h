// The custom tracks that `testdisc --packages` makes, and how the publisher's hosts have them.
#pragma once
#include "tests/support/publisher_peers.h"
#include "tracks/store/package_folder.h"

const std::vector<PackageHolder>& MadeTracks();  // three, by title: Barley Brow, Coral Lagoon, Neon Mile; made once

PeerTrack MadeTrack_AtTheService(int number);                       // from 0
nlohmann::json MadeTracks_Registry(const std::vector<PeerTrack>&);  // all of them, under the keys "made-track-0" and so on
nlohmann::json MadeTracks_Consent(const std::vector<PeerTrack>&);
