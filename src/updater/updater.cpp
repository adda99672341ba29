/*
 * Drives an update through its states, from the check through the offer and the download to the
 * install and the restart. The functions share one SelfUpdater, which they reach through
 * lockUpdater. Slow work runs in job threads, which get copies of what they need and report back
 * with the generation they were started with. Starting a job, cancelling or dismissing raises the
 * generation, so that late reports are ignored. Updater_StartCheck does nothing until the
 * program's path is set, normally by Updater_RecoverAtStartup.
 */
#include "updater/updater.h"

#include "core/job.h"
#include "core/publisher_settings.h"
#include "platform/plat.h"
#include "psx/disc/disc.h"
#include "solo/solo.h"
#include "updater/updater_work.h"
#include <algorithm>
#include <atomic>
#include <mutex>

namespace {
struct SelfUpdater {
    UpdaterStatus status;
    std::string runningVersion, message;
    std::string program;  // empty until `Updater_RecoverAtStartup` has found the running program
    std::string key{Publisher::UpdateKey};
    UpdateStagedFiles staged;
    // True while a worker writes staged files. Until it ends, downloads can't be started or
    // cancelled.
    bool isStaging = false;
    UpdateFileOps disk;

    void set(UpdaterState state, std::string newMessage, int progress) {
        status.state = state;
        status.progress = progress;
        message = std::move(newMessage);
    }
};

// The mutex isn't recursive: code that holds this object must not call a function that locks
// again, such as Updater_SetStatus, but has to use `set`.
struct LockedUpdater {  // no other thread reads or changes the `SelfUpdater` while this object lives
    std::unique_lock<std::mutex> lock;
    SelfUpdater* updater;
    SelfUpdater* operator->() const { return updater; }
};
}  // namespace

static std::atomic<u32> s_generation;  // changed only under the lock, but also read without the lock

static LockedUpdater lockUpdater() {
    static std::mutex s_lock;
    static SelfUpdater* const instance = new SelfUpdater;  // never destroyed: threads may still report while the program ends
    return {std::unique_lock(s_lock), instance};
}

const char* Updater_StateName(UpdaterState state) {
    // Indexed by the state's value, so the order must follow the enumeration.
    static constexpr const char* Names[] = {"idle",      "checking",      "no update",           "offer",           "downloading",
                                            "verifying", "ready",         "failed verification", "download failed", "install failed",
                                            "installed", "restore failed"};
    return Names[static_cast<std::size_t>(state)];
}

UpdaterStatus Updater_GetState() { return lockUpdater()->status; }
std::string Updater_GetMessage() { return lockUpdater()->message; }

// Lets a worker see without the lock that its job is outdated. The answer may change at once, so
// functions such as Updater_SetStatus compare again under the lock.
bool Updater_IsCurrent(u32 generation) { return s_generation == generation; }

void Updater_SetStatus(u32 generation, UpdaterState state, const std::string& message, int progress) {
    const LockedUpdater u = lockUpdater();
    if (s_generation == generation) u->set(state, message, progress);
}

void Updater_OnDownloadProgress(u32 generation, std::size_t received, i64 total) {
    if (total <= 0) return;
    // 512 of 2048 bytes give 250. The upper limit matters if more arrives than was announced;
    // without a known total nothing is reported.
    const i64 thousandths = std::min<i64>(static_cast<i64>(received) * 1000 / total, 1000);
    Updater_SetStatus(generation, UpdaterState::Downloading, "", static_cast<int>(thousandths));
}

void Updater_SetOffer(u32 generation, const std::string& tag) {
    const LockedUpdater u = lockUpdater();
    if (s_generation != generation) return;
    u->status.version = tag;
    u->set(UpdaterState::Offer, "offer " + tag, u->status.progress);
}

// Checks the generation and sets the flag under one lock, so a cancel comes either before the
// claim, which then fails, or too late. It also keeps two workers from writing the same staged
// files. A successful claim must be followed by Updater_EndStaging.
bool Updater_ClaimStaging(u32 generation) {
    const LockedUpdater u = lockUpdater();
    if (s_generation != generation || u->isStaging) return false;
    return u->isStaging = true;
}

void Updater_EndStaging(u32 generation, UpdateResult result, UpdateStagedFiles staged) {
    const LockedUpdater u = lockUpdater();
    u->isStaging = false;
    if (s_generation != generation) {
        // Updater_Dismiss works during staging too, so the finished files may no longer be wanted;
        // they are deleted here. After a failure UpdateInstall_Stage has already cleaned up.
        if (result == UpdateResult::Ok) UpdateInstall_DiscardStagedFiles(u->disk, u->program, staged);
    } else if (result != UpdateResult::Ok) {
        u->set(UpdaterState::InstallFailed, std::string("staging failed: ") + UpdateFiles_ResultText(result), -1);
    } else {
        u->set(UpdaterState::Ready, "staged " + u->status.version + " (" + std::to_string(staged.size()) + " files)", 1000);
        u->staged = std::move(staged);
    }
}

static void startJob(const LockedUpdater& u, void (*work)(const UpdateJob&), const std::string& version, UpdaterState failed, const std::string& failure) {
    // The caller holds the lock. The job gets its own copies, because it runs without the lock,
    // and the raised generation cuts off earlier jobs.
    const UpdateJob job = {++s_generation, version, u->runningVersion, u->program, u->key};
    const auto thread = Job_Run([=] {
        try {
            // An exception becomes a failed state; otherwise the updater would stay in Checking or
            // Downloading.
            work(job);
        } catch (...) { Updater_SetStatus(job.generation, failed, failure + ": internal error", -1); }
    });
    if (!thread) u->set(failed, failure + ": no thread", -1);
}

void Updater_StartCheck(const std::string& runningVersion, const std::string& declinedVersion) {
    const LockedUpdater u = lockUpdater();
    if (u->status.state != UpdaterState::Idle || u->program.empty()) return;
    u->runningVersion = runningVersion;
    u->status.state = UpdaterState::Checking;
    startJob(u, UpdateCheck_Worker, declinedVersion, UpdaterState::NoUpdate, "check failed");
}

void Updater_StartDownload() {
    const LockedUpdater u = lockUpdater();
    if (u->status.state != UpdaterState::Offer || u->isStaging) return;
    u->set(UpdaterState::Downloading, "", 0);
    startJob(u, Updater_DownloadWorker, u->status.version, UpdaterState::DownloadFailed, "download failed");
}

void Updater_CancelDownload() {
    const LockedUpdater u = lockUpdater();
    if ((u->status.state != UpdaterState::Downloading && u->status.state != UpdaterState::Verifying) || u->isStaging) return;
    // Doesn't stop the thread itself, but its later reports no longer count. Back in Offer, the
    // download can be started again.
    ++s_generation;
    u->set(UpdaterState::Offer, "download cancelled", -1);
}

void Updater_Dismiss() {
    const LockedUpdater u = lockUpdater();
    ++s_generation;
    // `exchange` empties the stored list while the old one is used for deleting, so it can't be
    // installed afterwards.
    if (u->status.state == UpdaterState::Ready) UpdateInstall_DiscardStagedFiles(u->disk, u->program, std::exchange(u->staged, {}));
    u->status.state = UpdaterState::NoUpdate;
    u->status.progress = -1;
}

bool Updater_InstallBlocked() { return Solo_IsBusy() || Solo_GetJobState() == SoloJobState::Running; }

// Returns 1 if installed, 0 if nothing was ready or the install failed, and -1 if it is blocked
// for now. In the last case the state stays Ready, so a later call can succeed.
int Updater_Install() {
    const LockedUpdater u = lockUpdater();
    if (u->status.state != UpdaterState::Ready) return 0;
    if (Updater_InstallBlocked()) {
        u->message = "install refused: a solo session or job is running";
        return -1;
    }
    // Runs with the lock held, so calls from other threads that need the updater's state wait
    // until the install has ended.
    const UpdateResult result = UpdateInstall_Apply(u->disk, u->program, u->staged, u->status.version);
    if (result == UpdateResult::Ok) {
        Plat_SecretSet("installed-program", u->disk.digestOf(u->program));  // otherwise ./run would replace the new program by the one that it builds
        u->set(UpdaterState::Installed, "installed " + u->status.version, u->status.progress);
        return 1;
    }
    const UpdaterState failed = result == UpdateResult::NotRestored ? UpdaterState::RestoreFailed : UpdaterState::InstallFailed;
    u->set(failed, std::string("install failed: ") + UpdateFiles_ResultText(result), u->status.progress);
    return 0;
}

bool Updater_RestartNewBuild() {
    const LockedUpdater u = lockUpdater();
    // The new process gets the program's folder: "/games/x/prog" gives "/games/x".
    return u->status.state == UpdaterState::Installed && Plat_Spawn(Disc_CommandFor(u->program), u->program.substr(0, u->program.rfind('/')));
}

void Updater_SetAssetsDir(const std::string& folder) {
    // A path that isn't absolute is ignored, and the root stays as it was.
    if (folder.starts_with('/')) UpdateFiles_SetAssetsRoot(folder);
}

void Updater_SetRuntimeDir(const std::string& folder) {
    if (folder.starts_with('/')) UpdateFiles_SetRuntimeRoot(folder);
}

UpdateRecovery Updater_RecoverAtStartup(const std::string& runningVersion) {
    const LockedUpdater u = lockUpdater();
    // A path that is already set is kept, for example one from Updater_BeginAnew. If the platform
    // can't tell the path, nothing is recovered.
    if (u->program.empty()) u->program = Plat_SelfPath();
    if (u->program.empty()) return UpdateRecovery::Nothing;
    const UpdateRecovery outcome = UpdateInstall_Recover(u->disk, u->program, runningVersion);
    if (outcome == UpdateRecovery::Incomplete)
        u->set(UpdaterState::RestoreFailed, "interrupted update could not be restored; see SETUP.md", u->status.progress);
    return outcome;
}

void Updater_RemoveRollbackCopy() {
    const LockedUpdater u = lockUpdater();
    if (!u->program.empty()) UpdateInstall_RemoveRollbackCopies(u->disk, u->program);
}

void Updater_BeginAnew(const std::string& program, const std::string& key) {
    UpdateFiles_SetAssetsRoot("");
    UpdateFiles_SetRuntimeRoot("");
    const LockedUpdater u = lockUpdater();
    // Raised, not set back to zero, so that jobs from before can't match a later generation.
    // `isStaging` is left alone, because a worker that is still staging clears it in
    // Updater_EndStaging.
    ++s_generation;
    u->status = {};
    u->message.clear();
    u->staged.clear();
    u->program = program;
    u->key = key;
}
