// Background work of the import page.
#pragma once
#include "tracks/import/track_installer.h"
#include <atomic>

struct PatchScanJob {
    std::string patchPath, discPath, assets;
    std::shared_ptr<std::atomic<i32>> progress;  // in percent; must not be null
};
std::shared_ptr<ScanReport> XdeltaImport_RunScan(const PatchScanJob& job);

struct PatchInstallJob {
    std::shared_ptr<ScanReport> report;
    std::vector<InstallChoice> choices;
    std::string patchPath, assets;
    int targets = ImportPackages;
};
InstallOutcome XdeltaImport_RunInstall(const PatchInstallJob& job);
