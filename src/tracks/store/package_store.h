// The installed packages. A package appears and disappears by one rename, so a scan finds no half-installed one.
#pragma once
#include "tracks/store/package_folder.h"
#include "tracks/store/package_presentation.h"
#include <functional>

std::string PackageStore_Folder(const std::string& assets);  // an absolute path
std::string PackageStore_PackageFolder(const std::string& assets, std::string_view pin);

// Despite its name, this function installs the package directly, without the inbox.
Publishing PackageStore_StageIntoInbox(const VerifiedPackage& package, const std::string& assets, std::string* error = nullptr);
// Leaves the package's folder in the inbox. Throws if the installation fails.
Publishing PackageStore_InstallFromInbox(const std::string& assets, const std::string& pin);
inline constexpr const char* RemovedMark = "removed-";  // prefix for a removed track's folder in the inbox, so that the track isn't installed anew
bool PackageStore_RemovePackage(const std::string& assets, const std::string& pin, std::string* error = nullptr);
u32 PackageStore_Generation();  // number of installations and removals in this run of the program; for any thread

inline constexpr int MostDamagedPackages = 64;  // largest number of damaged packages that a scan reports
struct PackageScan {
    // called for each package that passes `filter`, but for no more than MostDamagedPackages damaged ones
    std::function<void(const InstalledRevisionRecord& record)> visit;
    // False skips a package and saves the slow verification. manifest: null if it couldn't be read.
    std::function<bool(const std::string& pin, const CustomPackageManifest* manifest)> filter = {};
    std::function<bool()> isCancelled = {};
    std::function<void(const InstalledRevisionRecord& record, const PackageHolder& package)> inspect = {};  // like `visit`; package: null if damaged
    std::string only = {};  // pin of the only package to visit; empty: visits all packages
};
// Visits the packages in the order of their pins, on the caller's thread. False after a failure and, with an empty error, when cancelled.
bool PackageStore_Scan(const std::string& storeFolder, const PackageScan& scan, std::string* error = nullptr);
