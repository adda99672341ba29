// What the import page has done in the background. One scan or one installation at a time; the report goes from the one to the other.
#pragma once
#include "tracks/import/track_installer.h"
#include <atomic>

struct PatchScanJob {
    std::string patchPath, discPath, assets;
    std::shared_ptr<std::atomic<i32>> progress;  // in per cent
};
std::shared_ptr<ScanReport> XdeltaImport_RunScan(const PatchScanJob& job);

struct PatchInstallJob {
    std::shared_ptr<ScanReport> report;
    std::vector<InstallChoice> choices;
    std::string patchPath, assets;
    int targets = ImportPackages;
};
InstallOutcome XdeltaImport_RunInstall(const PatchInstallJob& job);
