/*
 * Runs the slow work on the package store in three jobs: an installation from the inbox, a scan of
 * the store, and the preparation of one track. Each start copies its strings into the job, and the
 * matching take hands over what came out. The installation is kept apart from the other two by the
 * checks in the start functions, while a scan and a preparation may overlap.
 */
#include "tracks/store/custom_package.h"

#include "core/files.h"
#include "tracks/registry/track_registry.h"
#include "tracks/runtime/package_modes.h"
#include "tracks/store/builtin_packages.h"
#include "tracks/store/package_inbox.h"
#include "tracks/store/package_store.h"

static Job<InboxInstall> s_install;
static Job<StoreScan> s_scan;
static Job<PreparedTrack> s_preparation;

// Gives nothing while no job has ended. A job that ended without a value yields a default Result
// with the failure as its message, so callers see `done` false or a null package.
template <class Result> static std::optional<Result> take(Job<Result>& job) {
    auto ended = job.take();
    if (!ended) return {};
    Result result = std::move(ended->value).value_or(Result());
    if (!ended->failure.empty()) result.message = ended->failure;
    return result;
}

bool CustomPackage_StartInboxInstall(const std::string& assets, const std::string& folder) {
    if (!s_scan.isIdle() || s_preparation.isRunning() || assets.empty()) return false;
    return s_install.start([assets, folder] {
        InboxInstall result{.folder = folder};
        // Catching the failure inside the job keeps the folder's name in the result, next to the
        // refusal.
        try {
            PackageStore_InstallFromInbox(assets, folder);
        } catch (const std::exception& failure) { result.refused = PackageInbox_Refuse(assets, folder, failure); }
        return result;
    });
}
std::optional<InboxInstall> CustomPackage_TakeInboxInstall() {
    auto ended = s_install.take();
    if (!ended || ended->value) return ended ? std::move(ended->value) : std::nullopt;
    return InboxInstall{.folder = "", .refused = RefusedFile(Made::Package, "assets/tracks/inbox", Refusal(ended->failure))};
}

static StoreScan scan(const std::string& assets) {
    StoreScan result;
    // The built-in package is handled before the scan, so that the records no longer list
    // revisions it removes. Its failure is only logged and doesn't stop the scan.
    TrackRegistry_StartInFolder(assets);
    CustomPackage_EnsureBuiltins(assets);
    const PackageScan work = {.visit = [&](const InstalledRevisionRecord& record) { result.records.push_back(record); }, .isCancelled = Job_IsStopped};
    result.done = PackageStore_Scan(PackageStore_Folder(assets), work, &result.message);
    return result;
}

bool CustomPackage_StartStoreScan(const std::string& assets) {
    return s_install.isIdle() && !assets.empty() && s_scan.start([assets] { return scan(assets); });
}
std::optional<StoreScan> CustomPackage_TakeStoreScan() { return take(s_scan); }

static PreparedTrack prepare(const std::string& assets, const std::string& pin) {
    PreparedTrack result;
    const PackageHolder package = PackageFolder_LoadVerified(PackageStore_PackageFolder(assets, pin), pin, &result.message);
    // The checks stop at the first one that fails, so `message` keeps that reason and `package`
    // stays null.
    if (package && VerifiedPackage_ReadLaps(*package, &result.message) && LevelReport_IsLapReady(&package->report, &result.message)) result.package = package;
    return result;
}

bool CustomOffline_StartPrepare(const std::string& assets, const std::string& pin) {
    if (!s_install.isIdle() || assets.empty() || !Hex64_IsLowerDigest(pin)) return false;
    return s_preparation.start([assets, pin] { return prepare(assets, pin); });
}
std::optional<PreparedTrack> CustomOffline_TakePrepared() { return take(s_preparation); }
void CustomOffline_Forget() { s_preparation.abandon(); }  // doesn't wait, since the job may still be reading a slow disk

void CustomPackage_AwaitJobs() {
    s_scan.wait();
    s_install.wait();
    s_preparation.wait();
}

void CustomPackage_StopJobs() {
    s_scan.stop();
    s_install.stop();
    s_preparation.stop();
}
