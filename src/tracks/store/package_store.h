// The installed packages: <assets>/tracks/packages/<pin>/. Several copies of the program may install, scan and remove at once: a package
// appears and goes by one rename, and a scan sees it whole or not at all.
#pragma once
#include "tracks/store/package_folder.h"
#include "tracks/store/package_presentation.h"
#include <functional>

inline constexpr std::size_t MostPackages = 1024;                                         // a scan takes no store with more
std::string PackageStore_Folder(const std::string& assets);                               // absolute
std::string PackageStore_PackageFolder(const std::string& assets, std::string_view pin);  // in it

Publishing PackageStore_StageIntoInbox(const VerifiedPackage& package, const std::string& assets, std::string* error = nullptr);  // installs it
// Installs <assets>/tracks/inbox/<pin>/, which stays where it is until the track is removed. Throws what is wrong with it.
Publishing PackageStore_InstallFromInbox(const std::string& assets, const std::string& pin);
inline constexpr const char* RemovedMark = "removed-";  // before the name of its folder there, from then on
bool PackageStore_RemovePackage(const std::string& assets, const std::string& pin, std::string* error = nullptr);
u32 PackageStore_Generation();  // counts what this copy of the program has installed and removed; on any thread

struct PackageScan {
    std::function<void(const InstalledRevisionRecord& record)> visit;  // also packages that are damaged
    // Optional. Packages that it refuses are not verified, which takes most of the time. No manifest: it could not be read.
    std::function<bool(const std::string& pin, const CustomPackageManifest* manifest)> filter = {};
    std::function<bool()> isCancelled = {};
    std::function<void(const InstalledRevisionRecord& record, const PackageHolder& package)> inspect = {};  // like `visit`; a damaged package is null
    std::string only = {};                                                                                  // a pin: no other package is looked at
};
// In the order of the pins, on the caller's thread. False when it failed or was cancelled; then the error is empty.
bool PackageStore_Scan(const std::string& storeFolder, const PackageScan& scan, std::string* error = nullptr);
