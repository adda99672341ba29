// Copies of a track from earlier imports of the same patch. The new copy replaces them, unless a solo room of this computer uses them.
#pragma once
#include "tracks/import/scan_report.h"

struct OlderCopy {
    std::string pin, trackKey, version;
    bool isKept = false;
};
// Only copies whose title the import made up: what the player has named stays.
std::vector<OlderCopy> XdeltaImport_FindOlderCopies(const std::string& assets, const ScanReport& report, const ScanCandidate& candidate);
