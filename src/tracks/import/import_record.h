// What became of every patch that the player has tried: <assets>/tracks/import-record.json.
#pragma once
#include "tracks/import/scan_report.h"

struct ImportRecordEntry {  // of one patch file
    std::string sha256;     // empty when it could not even be read; then file name and size tell which it is
    std::string file;
    u64 bytes = 0;
    std::optional<std::set<i32>> offeredSlots = {};  // none: no scan has come to its end
    i32 offered = 0;                                 // how many
    std::set<i32> tracks = {};                       // slots of those that were installed, ever
    std::string failed = {};                         // by the last attempt
};
using ImportRecord = std::vector<ImportRecordEntry>;  // the oldest first

struct ImportAttempt {
    std::string sha256 = {}, file = {};
    u64 bytes = 0;
    const ScanReport* report = nullptr;  // null: the scan failed
    std::vector<i32> installed = {};     // slots
    std::string failure = {};
};

ImportRecord ImportRecord_Load(const std::string& assets);
void ImportRecord_Update(const std::string& assets, const ImportAttempt& attempt);
// The entry of a patch that was scanned again, with what it offers now; none when nothing of it was ever installed.
std::optional<ImportRecordEntry> ImportRecord_Refresh(const std::string& assets, const ScanReport& report);
bool ImportRecord_IsSameFile(const ImportRecordEntry& entry, std::string_view file, u64 bytes);  // for entries without a digest
