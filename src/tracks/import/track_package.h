// Makes a track package of a level from a patched disc.
#pragma once
#include "tracks/import/scan_report.h"

PackageHolder XdeltaImport_BuildTrackPackage(const ImportedPackage& track, std::vector<u8> lev, std::vector<u8> vrm, const PatchIdentity& patch,
                                             const std::string& sourceUrl);  // throws if no valid package can be made
