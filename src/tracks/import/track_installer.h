// Installs the tracks that the player chose from the scan of a disc patch, and collects what solo seeds need to know of these tracks.
#pragma once
#include "tracks/import/scan_report.h"

struct ImportedTrackNews {  // what solo seeds need to know of an installed track
    std::string trackKey, version, uuid, descriptor;
    bool needsLaps = false;  // true: the package has no number of laps, so the player has to choose one
};
struct ReplacedCopy {
    std::string oldKey, oldVersion, uuid, newVersion;
};
struct InstallOutcome {
    std::vector<std::size_t> installed;  // indexes of the installed candidates in the report
    std::vector<ReplacedCopy> replaced;
    int keptCopies = 0;   // older copies that stay, since a room may need them
    std::string failure;  // reason for a failure, otherwise empty; tracks that were installed before the failure stay
    std::vector<ImportedTrackNews> news;
    std::string note;
};

struct InstallChoice {
    std::size_t candidate;
    std::string name = {};  // new name that the player has typed; empty: the track keeps its name
};
enum ImportTargets { ImportPackages = 1, ImportOriginals = 2 };

// Installs the chosen tracks, and writes their new names into the report, too. If one of the names can't be used, nothing is installed. targets: bits of
// ImportTargets.
InstallOutcome XdeltaImport_InstallCandidates(ScanReport& report, const std::vector<InstallChoice>& choices, const std::string& assets, int targets);
void XdeltaImport_RenameCandidate(const ScanReport& report, ScanCandidate& candidate, const std::string& name);  // throws if the name can't be used
void XdeltaImport_BuildPublications(const ScanReport& report, InstallOutcome& outcome);
