// Applies a disc patch to the player's disc, without storing the patched disc, and finds the tracks that the patch has changed or added.
#pragma once
#include "tracks/import/scan_report.h"
#include <atomic>

struct ScanRequest {
    std::string patchPath, discPath;
    std::string scratchParent;  // the scan makes its temporary folder in here, and removes it at the end
};
// Only for jobs. Throws the sentence for the player, "Cancelled" if the job has to stop. progress: 0 to 100.
ScanReport XdeltaImport_ScanPatch(const ScanRequest& request, std::atomic<i32>& progress);

std::string Path_Stem(std::string_view path);  // the file's name without its last extension
