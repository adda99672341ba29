// Installs tracks from the scan of a disc patch.
#pragma once
#include "tracks/import/scan_report.h"

struct ImportedTrackNews {  // what solo seeds need to know of an installed track
    std::string trackKey, version, uuid, descriptor;
    bool needsLaps = false;  // true: the descriptor has no number of laps
};
struct ReplacedCopy {
    std::string oldKey, oldVersion, uuid, newVersion;
};
struct InstallOutcome {
    std::vector<std::size_t> installed;  // indexes of the installed candidates in the report
    std::vector<ReplacedCopy> replaced;
    int keptCopies = 0;   // older copies that stay, since a room may need them
    std::string failure;  // empty: no failure; tracks that were installed before a failure stay
    std::vector<ImportedTrackNews> news;
    std::string note;
};

struct InstallChoice {
    std::size_t candidate;
    std::string name = {};  // new name that the player has typed; empty: the track keeps its name
};
enum ImportTargets { ImportPackages = 1, ImportOriginals = 2 };

// Installs nothing if one of the new names can't be used. targets: bits of ImportTargets.
InstallOutcome XdeltaImport_InstallCandidates(ScanReport& report, const std::vector<InstallChoice>& choices, const std::string& assets, int targets);
void XdeltaImport_RenameCandidate(const ScanReport& report, ScanCandidate& candidate, const std::string& name);  // throws if the name can't be used
void XdeltaImport_BuildPublications(const ScanReport& report, InstallOutcome& outcome);
