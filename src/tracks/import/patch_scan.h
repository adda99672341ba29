// Looks into a disc patch: applies it to the player's disc, without ever writing the patched disc, and tells which tracks are in it.
#pragma once
#include "tracks/import/scan_report.h"
#include <atomic>

struct ScanRequest {
    std::string patchPath, discPath;
    std::string scratchParent;  // for what the patch changed; nothing stays there
};
// In a job, which may be told to stop. Throws the sentence for the player: "Cancelled" then. The progress goes from 0 to 100.
ScanReport XdeltaImport_ScanPatch(const ScanRequest& request, std::atomic<i32>& progress);

std::string Path_Stem(std::string_view path);  // the file's name without its last extension
