// Finds the tracks that a disc patch has changed or added.
#pragma once
#include "tracks/import/scan_report.h"
#include <atomic>

struct ScanRequest {
    std::string patchPath, discPath;
    std::string scratchParent;  // folder in which the scan makes its temporary file
};
// For jobs. If the scan fails, the reason is thrown as a sentence for the player. progress: 0 to 100.
ScanReport XdeltaImport_ScanPatch(const ScanRequest& request, std::atomic<i32>& progress);

std::string Path_Stem(std::string_view path);
