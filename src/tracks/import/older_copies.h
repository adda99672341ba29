// Copies of a track that earlier imports of the same patch have left. The new one takes their place, unless a room that this computer plays alone uses them.
#pragma once
#include "tracks/import/scan_report.h"

struct OlderCopy {
    std::string pin, trackKey, version;
    bool isKept = false;
};
// Only copies whose title the import made up: what the player has named stays.
std::vector<OlderCopy> XdeltaImport_FindOlderCopies(const std::string& assets, const ScanReport& report, const ScanCandidate& candidate);
