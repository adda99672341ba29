#include "updater/updater.h"

#include "core/job.h"
#include "core/publisher_settings.h"
#include "platform/plat.h"
#include "psx/disc/disc.h"
#include "solo/solo.h"
#include "updater/updater_work.h"
#include <algorithm>
#include <atomic>
#include <cstring>
#include <mutex>

namespace {
struct SelfUpdater {
    std::mutex lock;  // guards all following members
    UpdaterState state = UpdaterState::Idle;
    std::string offeredVersion, runningVersion, message;
    int progress = -1;
    std::string program;  // path of the running program; empty until Updater_RecoverAtStartup has found it
    std::string key{Publisher::UpdateKey};
    UpdateStagedFiles staged;
    bool isStaging = false;
    UpdateFileOps disk;
    std::atomic<u32> generation = 0;  // also read without the lock, to find out whether a download is still wanted

    void set(UpdaterState newState, std::string newMessage, int newProgress) {
        state = newState;
        message = std::move(newMessage);
        progress = newProgress;
    }
};
}  // namespace

static SelfUpdater& updater() {
    static SelfUpdater* const instance = new SelfUpdater;  // never destroyed: threads may still report while the program ends
    return *instance;
}

const char* Updater_StateName(UpdaterState state) {
    static constexpr const char* Names[] = {"idle",      "checking",      "no update",           "offer",           "downloading",
                                            "verifying", "ready",         "failed verification", "download failed", "install failed",
                                            "installed", "restore failed"};
    return Names[static_cast<std::size_t>(state)];
}

static void copyText(const std::string& from, char* to, std::size_t size) {
    if (!to || !size) return;
    const std::size_t length = std::min(from.size(), size - 1);
    std::memcpy(to, from.data(), length);
    to[length] = 0;
}

UpdaterState Updater_GetState(char* version, std::size_t size, int* progress) {
    SelfUpdater& u = updater();
    const std::lock_guard lock(u.lock);
    copyText(u.offeredVersion, version, size);
    if (progress) *progress = u.progress;
    return u.state;
}

void Updater_GetMessage(char* text, std::size_t size) {
    SelfUpdater& u = updater();
    const std::lock_guard lock(u.lock);
    copyText(u.message, text, size);
}

// ---- reports from the threads
bool Updater_IsCurrent(u32 generation) { return updater().generation == generation; }

void Updater_SetStatus(u32 generation, UpdaterState state, const std::string& message, int progress) {
    SelfUpdater& u = updater();
    const std::lock_guard lock(u.lock);
    if (u.generation == generation) u.set(state, message, progress);
}

void Updater_OnDownloadProgress(u32 generation, std::size_t received, i64 total) {
    if (total <= 0) return;
    const i64 thousandths = std::min<i64>(static_cast<i64>(received) * 1000 / total, 1000);
    Updater_SetStatus(generation, UpdaterState::Downloading, "", static_cast<int>(thousandths));
}

void Updater_SetOffer(u32 generation, const std::string& tag) {
    SelfUpdater& u = updater();
    const std::lock_guard lock(u.lock);
    if (u.generation != generation) return;
    u.offeredVersion = tag;
    u.set(UpdaterState::Offer, "offer " + tag, u.progress);
}

bool Updater_ClaimStaging(u32 generation) {
    SelfUpdater& u = updater();
    const std::lock_guard lock(u.lock);
    if (u.generation != generation || u.isStaging) return false;
    return u.isStaging = true;
}

void Updater_EndStaging(u32 generation, UpdateResult result, UpdateStagedFiles staged) {
    SelfUpdater& u = updater();
    const std::lock_guard lock(u.lock);
    u.isStaging = false;
    if (u.generation != generation) {
        if (result == UpdateResult::Ok) UpdateInstall_DiscardStagedFiles(u.disk, u.program, staged);
    } else if (result != UpdateResult::Ok) {
        u.set(UpdaterState::InstallFailed, std::string("staging failed: ") + UpdateFiles_ResultText(result), -1);
    } else {
        u.set(UpdaterState::Ready, "staged " + u.offeredVersion + " (" + std::to_string(staged.size()) + " files)", 1000);
        u.staged = std::move(staged);
    }
}

// ---- the player's actions
static bool startJob(void (*work)(const UpdateJob&), const UpdateJob& job) {
    return Job_Run([work, job] { work(job); }) != nullptr;
}

void Updater_StartCheck(const char* runningVersion, const char* declinedVersion) {
    SelfUpdater& u = updater();
    std::unique_lock lock(u.lock);
    if (u.state != UpdaterState::Idle || u.program.empty()) return;
    u.runningVersion = runningVersion ? runningVersion : "";
    u.state = UpdaterState::Checking;
    const UpdateJob job = {++u.generation, declinedVersion ? declinedVersion : "", u.runningVersion, u.program, u.key};
    lock.unlock();
    if (!startJob(UpdateCheck_Worker, job)) Updater_SetStatus(job.generation, UpdaterState::NoUpdate, "check failed: no thread", -1);
}

void Updater_StartDownload() {
    SelfUpdater& u = updater();
    std::unique_lock lock(u.lock);
    if (u.state != UpdaterState::Offer || u.isStaging) return;
    u.state = UpdaterState::Downloading;
    u.progress = 0;
    const UpdateJob job = {++u.generation, u.offeredVersion, u.runningVersion, u.program, u.key};
    lock.unlock();
    if (!startJob(Updater_DownloadWorker, job)) Updater_SetStatus(job.generation, UpdaterState::DownloadFailed, "download failed: no thread", -1);
}

void Updater_CancelDownload() {
    SelfUpdater& u = updater();
    const std::lock_guard lock(u.lock);
    if ((u.state != UpdaterState::Downloading && u.state != UpdaterState::Verifying) || u.isStaging) return;
    ++u.generation;
    u.set(UpdaterState::Offer, "download cancelled", -1);
}

void Updater_Dismiss() {
    SelfUpdater& u = updater();
    const std::lock_guard lock(u.lock);
    ++u.generation;
    if (u.state == UpdaterState::Ready) {
        UpdateInstall_DiscardStagedFiles(u.disk, u.program, u.staged);
        u.staged.clear();
    }
    u.state = UpdaterState::NoUpdate;
    u.progress = -1;
}

// ---- install and restart
bool Updater_InstallBlocked() { return Solo_IsBusy() || Solo_GetJobState() == SoloJobState::Running; }

int Updater_Install() {
    SelfUpdater& u = updater();
    const std::lock_guard lock(u.lock);
    if (u.state != UpdaterState::Ready) return 0;
    if (Updater_InstallBlocked()) {
        u.message = "install refused: a solo session or job is running";
        return -1;
    }
    const UpdateResult result = UpdateInstall_Apply(u.disk, u.program, u.staged, u.offeredVersion);
    if (result == UpdateResult::Ok) {
        Plat_SecretSet("installed-program", UpdateFileOps().digestOf(u.program));  // otherwise ./run would refuse the new program as a stranger's
        u.set(UpdaterState::Installed, "installed " + u.offeredVersion, u.progress);
        return 1;
    }
    const UpdaterState failed = result == UpdateResult::NotRestored ? UpdaterState::RestoreFailed : UpdaterState::InstallFailed;
    u.set(failed, std::string("install failed: ") + UpdateFiles_ResultText(result), u.progress);
    return 0;
}

bool Updater_RestartNewBuild() {
    SelfUpdater& u = updater();
    std::unique_lock lock(u.lock);
    if (u.state != UpdaterState::Installed) return false;
    const std::string program = u.program;
    lock.unlock();
    return Plat_Spawn(Disc_CommandFor(program), program.substr(0, program.rfind('/')));
}

// ---- start-up
static bool isAbsolute(const char* folder) { return folder && folder[0] == '/'; }

void Updater_SetAssetsDir(const char* folder) {
    if (isAbsolute(folder)) UpdateFiles_SetAssetsRoot(folder);
}

void Updater_SetRuntimeDir(const char* folder) {
    if (isAbsolute(folder)) UpdateFiles_SetRuntimeRoot(folder);
}

UpdateRecovery Updater_RecoverAtStartup(const char* runningVersion) {
    SelfUpdater& u = updater();
    const std::lock_guard lock(u.lock);
    if (u.program.empty()) u.program = Plat_SelfPath();
    if (u.program.empty()) return UpdateRecovery::Nothing;
    const UpdateRecovery outcome = UpdateInstall_Recover(u.disk, u.program, runningVersion ? runningVersion : "");
    if (outcome == UpdateRecovery::Incomplete) u.set(UpdaterState::RestoreFailed, "interrupted update could not be restored; see SETUP.md", u.progress);
    return outcome;
}

void Updater_RemoveRollbackCopy() {
    SelfUpdater& u = updater();
    const std::lock_guard lock(u.lock);
    if (!u.program.empty()) UpdateInstall_RemoveRollbackCopies(u.disk, u.program);
}

void Updater_BeginAnew(const std::string& program, const std::string& key) {
    UpdateFiles_SetAssetsRoot("");
    UpdateFiles_SetRuntimeRoot("");
    SelfUpdater& u = updater();
    const std::lock_guard lock(u.lock);
    ++u.generation;
    u.set(UpdaterState::Idle, "", -1);
    u.offeredVersion.clear();
    u.staged.clear();
    u.program = program;
    u.key = key;
}
