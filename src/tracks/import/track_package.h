// Makes a track package of a level that was cut out of a patched disc. The same arguments always give the same bytes.
#pragma once
#include "tracks/import/scan_report.h"

PackageHolder XdeltaImport_BuildTrackPackage(const ImportedPackage& track, std::vector<u8> lev, std::vector<u8> vrm, const PatchIdentity& patch,
                                             const std::string& sourceUrl);  // throws if no valid package can be made
