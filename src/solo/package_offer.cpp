/*
 * Decides what each installed package can offer to a solo seed and remembers the answer, so that
 * an unchanged package needn't be inspected again. During a scan, the filter compares a package's
 * present stamp with the remembered one and either visits the known offer or lets the scan go on
 * to inspect the package. Solo_NoteInstalled fills the same memory from a package its caller
 * already holds as verified. The memory is shared between threads and keyed by pin, so its lock
 * guards each access.
 */
#include "solo/package_offer.h"
#include "ap/contract/location_catalogue.h"
#include "core/files.h"
#include "core/job.h"
#include "solo/runtime_scripts.h"
#include "solo/solo_folder.h"
#include "tracks/registry/track_registry.h"
#include "tracks/store/builtin_packages.h"
#include "tracks/store/seed_descriptor.h"

#include <algorithm>
#include <map>
#include <mutex>

using Kind = StorePublicationEntryKind;

// The digests and sizes of both files decide first; the title is tried only if they aren't known,
// and must match exactly. Empty if neither is found.
std::string SoloTracks_CanonicalTrackKey(const TrackFilePair& files, const std::string& title) {
    DedavProvenance known;
    if (TrackRegistry_FindDedavProvenance(files.levSha256, files.levBytes, files.vrmSha256, files.vrmBytes, known) == Provenance::Found) return known.key;
    const auto block = std::ranges::find(g_communityTables.namedBlocks, title, &NamedBlockRow::name);
    return block == g_communityTables.namedBlocks.end() ? "" : std::string(block->key);
}

// Without a package the result has a problem but no files. A hidden or built-in track has files
// but neither entry nor problem, so it is passed over silently.
static PackageOffer offerOf(const InstalledRevisionRecord& record, const VerifiedPackage* package) {
    const std::string label = SoloFolder_PackageLabel(record.manifest.title, record.pin) + ": ";
    if (!package) return {.problem = label + record.verifyError + "; reinstall or remove this track"};

    const TrackFilePair files = {record.levSha256, record.vrmSha256, record.levBytes, record.vrmBytes};
    PackageOffer offer = {.revision = record.manifest.version, .files = files};
    const bool isHidden = std::ranges::find(SoloHiddenTrackDigests, files.levSha256) != SoloHiddenTrackDigests.end();
    // the runtime has its own copy of the built-in track
    if (isHidden || PackageStore_IsBuiltinPackageUuid(record.manifest.uuid)) return offer;
    // A refusal becomes the problem of this one package, so the visit can go on to the others.
    try {
        const SeedDescriptor seed = SeedDescriptor_Of(*package, SoloTracks_CanonicalTrackKey(files, record.manifest.title));
        offer.entry = {seed.hasLaps ? Kind::TrackReady : Kind::NeedsLaps, seed.key, seed.revision, seed.json, record.title(), record.pin};
    } catch (const std::exception& refusal) { offer.problem = label + refusal.what(); }
    return offer;
}

namespace {
struct Known {
    std::string stamp;
    SharedOffer offer;
};
struct Memory {
    std::mutex lock;
    std::map<std::string, Known> packages;  // by pin
};
}  // namespace

static Memory& memory() {
    static Memory* const all = new Memory;  // never destroyed: a job may still run while the program ends
    return *all;
}

static std::string stampOf(const std::string& folder, const CustomPackageManifest& manifest) {  // its result changes when the package must be checked again
    std::string stamp = std::to_string(TrackRegistry_Generation());                             // a new registry may have other keys and titles
    for (const PackageFile& file : manifest.files) {
        // Uses only the kind, size and time of each file, which avoids reading the contents. A
        // file that disappears or is written again changes the stamp.
        const PlatStat found = Plat_Stat(Path_Join(folder, file.path));
        stamp += ' ' + std::to_string(int(found.kind)) + ':' + std::to_string(found.size) + ':' + std::to_string(found.modifiedNs);
    }
    return stamp;
}

// The shared pointer keeps the offer alive after the lock is released, even if remember() replaces
// it meanwhile.
static SharedOffer recall(const std::string& pin, const std::string& stamp) {
    const std::lock_guard held(memory().lock);
    const auto known = memory().packages.find(pin);
    return known == memory().packages.end() || known->second.stamp != stamp ? nullptr : known->second.offer;
}

static void remember(const std::string& pin, const std::string& stamp, const PackageOffer& offer) {
    const std::lock_guard held(memory().lock);
    memory().packages[pin] = {stamp, std::make_shared<const PackageOffer>(offer)};
}

void Solo_NoteInstalled(const VerifiedPackage& package, const std::string& assets) {
    // The `&` applies to `pin` only; `stamp` is a string of its own.
    const std::string &pin = package.manifest.pin, stamp = stampOf(PackageStore_PackageFolder(assets, pin), package.manifest);
    remember(pin, stamp, offerOf(PackagePresentation_Read(package), &package));
}

bool PackageOffers_Visit(const std::string& assets, const std::string& only, const std::function<void(const std::string& pin, const PackageOffer&)>& visit,
                         std::string& error) {
    PackageScan scan = {.visit = {}, .isCancelled = Job_IsStopped, .only = only};
    // Both lambdas share this, so the scan must inspect a package before it filters the next one;
    // otherwise an offer would be stored under another package's stamp.
    std::string stamp;  // result of `stampOf` for the package that `inspect` gets next
    scan.filter = [&](const std::string& pin, const CustomPackageManifest* manifest) {
        // Without a manifest the stamp is empty, which stampOf never returns, as its text starts
        // with a number.
        stamp = manifest ? stampOf(PackageStore_PackageFolder(assets, pin), *manifest) : "";
        const SharedOffer known = recall(pin, stamp);
        if (known) visit(pin, *known);
        // False makes the scan skip the package, whose known offer has just been visited.
        return !known;
    };
    scan.inspect = [&](const InstalledRevisionRecord& record, const PackageHolder& package) {
        const PackageOffer offer = offerOf(record, package.get());
        // A damaged package isn't remembered, so each visit checks it again and notices a repair.
        if (package) remember(record.pin, stamp, offer);
        visit(record.pin, offer);
    };
    return PackageStore_Scan(PackageStore_Folder(assets), scan, &error);
}
