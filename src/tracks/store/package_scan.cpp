// PackageStore_Scan: visits the installed packages.
#include "core/files.h"
#include "core/refusal.h"
#include "tracks/store/package_files.h"
#include "tracks/store/package_store.h"

#include <algorithm>
#include <cerrno>
#include <map>
#include <mutex>

static constexpr std::size_t LongestStorePath = 32000;

using SharedManifest = std::shared_ptr<const CustomPackageManifest>;

namespace {

class ManifestCache {  // for scans with a filter. A pin always names the same content, so entries never get old
public:
    SharedManifest get(const std::string& pin) {
        const std::lock_guard lock(m_mutex);
        const auto found = m_manifests.find(pin);
        return found == m_manifests.end() ? nullptr : found->second;
    }
    void put(const std::string& pin, SharedManifest manifest) {
        const std::lock_guard lock(m_mutex);
        if (m_manifests.size() >= MostPackages) m_manifests.clear();
        m_manifests[pin] = std::move(manifest);
    }

private:
    std::mutex m_mutex;
    std::map<std::string, SharedManifest> m_manifests;
};

}  // namespace

static ManifestCache& cache() {
    static ManifestCache* const s_cache = new ManifestCache;  // never destroyed: a scan in the background may outlive the main thread
    return *s_cache;
}

static SharedManifest readManifest(const std::string& store, const std::string& pin) {
    if (SharedManifest known = cache().get(pin)) return known;
    return Refusal_Catch(nullptr, [&]() -> SharedManifest {
        const auto manifest = std::make_shared<CustomPackageManifest>(PackageFile_ReadManifest(Path_Join(store, pin), pin));
        cache().put(pin, manifest);
        return manifest;
    });
}

static std::vector<std::string> listPins(const std::string& store, const std::string& only) {
    if (!only.empty()) return Hex64_IsLowerDigest(only) ? std::vector{only} : std::vector<std::string>();
    std::vector<PlatEntry> entries;
    if (!Plat_ListDir(store, entries)) {
        Refuse_If(errno != ENOENT, "Cannot enumerate package store");
        return {};
    }
    std::vector<std::string> pins;
    for (const PlatEntry& entry : entries)
        if (Hex64_IsLowerDigest(entry.name)) pins.push_back(entry.name);
    Refuse_If(pins.size() > MostPackages, "Package store exceeds 1024 revisions");
    std::sort(pins.begin(), pins.end());
    return pins;
}

static InstalledRevisionRecord readRecord(const std::string& store, const std::string& pin, PackageHolder& package) {
    const std::string folder = Path_Join(store, pin);
    std::string error;
    package = PackageFolder_LoadVerified(folder, pin, &error);
    InstalledRevisionRecord record = package ? PackagePresentation_Read(*package) : InstalledRevisionRecord();
    record.pin = pin;
    record.verifyError = error;
    if (const SharedManifest known = package ? nullptr : readManifest(store, pin)) record.manifest = *known;  // names the damaged package
    const PlatStat manifest = Plat_Stat(Path_Join(folder, "manifest.json"));
    if (package && manifest.kind == PlatKind::File) record.manifestTime = manifest.modifiedNs;
    if (package) cache().put(pin, std::make_shared<const CustomPackageManifest>(package->manifest));
    return record;
}

bool PackageStore_Scan(const std::string& store, const PackageScan& scan, std::string* error) {
    return Refusal_Catch(error, [&] {
        Refuse_If(store.empty() || store.size() > LongestStorePath || !(scan.visit || scan.inspect), "Expected bounded store path and visitor");
        for (const std::string& pin : listPins(store, scan.only)) {
            if (scan.isCancelled && scan.isCancelled()) return false;
            if (scan.filter && !scan.filter(pin, readManifest(store, pin).get())) continue;
            PackageHolder package;
            const InstalledRevisionRecord record = readRecord(store, pin, package);
            if (!package && Plat_Stat(Path_Join(store, pin)).kind == PlatKind::Missing) continue;  // removed while the scan was reading it
            if (scan.visit) scan.visit(record);
            if (scan.inspect) scan.inspect(record, package);
        }
        return true;
    });
}
