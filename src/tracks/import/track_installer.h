// Installs the tracks that the player chose from a scan, and tells what came of it.
#pragma once
#include "tracks/import/scan_report.h"

struct ImportedTrackNews {  // for seeds that are played alone
    std::string trackKey, version, uuid, descriptor;
    bool needsLaps = false;  // its author told none
};
struct ReplacedCopy {
    std::string oldKey, oldVersion, uuid, newVersion;
};
struct InstallOutcome {
    std::vector<std::size_t> installed;  // candidates, in their order
    std::vector<ReplacedCopy> replaced;
    int keptCopies = 0;   // that a room uses
    std::string failure;  // empty when all went well; what was installed before it stays
    std::vector<ImportedTrackNews> news;
    std::string note;
};

struct InstallChoice {
    std::size_t candidate;
    std::string name = {};  // that the player gave; empty: it keeps its own
};
enum ImportTargets { ImportPackages = 1, ImportOriginals = 2 };

// The report changes with the names. A name that can't be used stops everything before it begins.
InstallOutcome XdeltaImport_InstallCandidates(ScanReport& report, const std::vector<InstallChoice>& choices, const std::string& assets, int targets);
void XdeltaImport_RenameCandidate(const ScanReport& report, ScanCandidate& candidate, const std::string& name);  // throws why not
void XdeltaImport_BuildPublications(const ScanReport& report, InstallOutcome& outcome);
