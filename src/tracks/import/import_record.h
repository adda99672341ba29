// The results of earlier imports of patches.
#pragma once
#include "tracks/import/scan_report.h"

struct ImportRecordEntry {
    std::string sha256;  // empty if the entry only notes failed scans: then name and size identify the patch
    std::string file;
    u64 bytes = 0;
    // `ScanCandidate::slot` of the tracks that can be installed; none: not known
    std::optional<std::set<i32>> offeredSlots = {};
    i32 offered = 0;            // number of tracks that can be installed; also known if the list `offeredSlots` is invalid
    std::set<i32> tracks = {};  // `ScanCandidate::slot` of the tracks that were ever installed
    std::string failed = {};    // why a scan or an installation failed; may be empty
};
using ImportRecord = std::vector<ImportRecordEntry>;  // new patches are added at the end

struct ImportAttempt {
    std::string sha256 = {}, file = {};
    u64 bytes = 0;
    const ScanReport* report = nullptr;  // null: the scan failed
    std::vector<i32> installed = {};     // `ScanCandidate::slot` of each installed track
    std::string failure = {};
};

ImportRecord ImportRecord_Load(const std::string& assets);
void ImportRecord_Update(const std::string& assets, const ImportAttempt& attempt);
// Updates the patch's entry after a new scan. None: the record has no installed track of this patch.
std::optional<ImportRecordEntry> ImportRecord_Refresh(const std::string& assets, const ScanReport& report);
bool ImportRecord_IsSameFile(const ImportRecordEntry& entry, std::string_view file, u64 bytes);  // true if the entry has this name and size, and no digest yet
