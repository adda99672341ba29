// Copies of a track that an earlier version of the program imported from the same patch. The new copy replaces them, unless a solo room on
// this computer may still need them.
#pragma once
#include "tracks/import/scan_report.h"

struct OlderCopy {
    std::string pin, trackKey, version;
    bool isKept = false;
};
// Copies with a name from the player are left out.
std::vector<OlderCopy> XdeltaImport_FindOlderCopies(const std::string& assets, const ScanReport& report, const ScanCandidate& candidate);
