// Loads and checks the installed packages.
#include "core/files.h"
#include "core/refusal.h"
#include "tracks/store/package_files.h"
#include "tracks/store/package_store.h"

#include <algorithm>
#include <cerrno>
#include <map>
#include <mutex>
#include <optional>

static constexpr std::size_t LongestStorePath = 32000, MostKnown = 8192;

using SharedManifest = std::shared_ptr<const CustomPackageManifest>;

// Remembers manifests, so that a scan with a filter needn't read all of them again.
static SharedManifest readManifest(const std::string& store, const std::string& pin) {
    struct Known {
        std::optional<i64> time;  // last change of the file; none: not read yet
        SharedManifest manifest;  // null: the manifest is invalid or not read yet
    };
    static std::mutex s_mutex;
    static auto& s_known = *new std::map<std::string, Known>;  // never destroyed: a scan may still run while the program ends
    const std::string folder = Path_Join(store, pin);
    const i64 time = Plat_Stat(Path_Join(folder, "manifest.json")).modifiedNs;
    const std::lock_guard lock(s_mutex);
    if (s_known.size() > MostKnown) s_known.clear();
    Known& known = s_known[pin];
    if (known.time == time) return known.manifest;
    return Refusal_Catch(nullptr, [&] {
        const std::vector<u8> text = PackageFile_ReadBounded(folder, "manifest.json", MostManifestBytes);
        known = {time, nullptr};
        known.manifest = std::make_shared<const CustomPackageManifest>(CustomPackage_ParseManifest(Text_Of(text), pin));
        return known.manifest;
    });
}

static std::vector<std::string> listPins(const std::string& store) {
    std::vector<PlatEntry> entries;
    Refuse_If(!Plat_ListDir(store, entries) && errno != ENOENT, "Cannot enumerate package store");
    std::vector<std::string> pins;
    for (const PlatEntry& entry : entries)
        if (Hex64_IsLowerDigest(entry.name)) pins.push_back(entry.name);
    std::ranges::sort(pins);
    return pins;
}

static InstalledRevisionRecord readRecord(const std::string& store, const std::string& pin, PackageHolder& package) {
    const std::string folder = Path_Join(store, pin);
    std::string error;
    package = PackageFolder_LoadVerified(folder, pin, &error);
    InstalledRevisionRecord record = package ? PackagePresentation_Read(*package) : InstalledRevisionRecord();
    record.pin = pin;
    record.verifyError = error;
    if (const SharedManifest own = package ? nullptr : readManifest(store, pin)) record.manifest = *own;  // lists still show the title of a damaged package
    const PlatStat manifest = Plat_Stat(Path_Join(folder, "manifest.json"));
    if (package && manifest.kind == PlatKind::File) record.manifestTime = manifest.modifiedNs;
    return record;
}

bool PackageStore_Scan(const std::string& store, const PackageScan& scan, std::string* error) {
    return Refusal_Catch(error, [&] {
        Refuse_If(store.empty() || store.size() > LongestStorePath || !(scan.visit || scan.inspect), "Expected bounded store path and visitor");
        int damaged = 0;
        for (const std::string& pin : scan.only.empty() ? listPins(store) : std::vector{scan.only}) {
            if (scan.isCancelled && scan.isCancelled()) return false;
            if (scan.filter && !scan.filter(pin, readManifest(store, pin).get())) continue;
            PackageHolder package;
            const InstalledRevisionRecord record = readRecord(store, pin, package);
            // the package isn't installed; it may have been removed during the scan
            if (!package && Plat_Stat(Path_Join(store, pin)).kind == PlatKind::Missing) continue;
            if (!package && ++damaged > MostDamagedPackages) continue;
            if (scan.visit) scan.visit(record);
            if (scan.inspect) scan.inspect(record, package);
        }
        return true;
    });
}
