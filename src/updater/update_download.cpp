// The thread that downloads the offered release, verifies it and stages its files. Nothing is written before everything is verified.
#include "updater/release_http.h"
#include "updater/update_sig.h"
#include "updater/updater_work.h"

static constexpr std::size_t LongestText = 4096;

namespace {
struct Release {
    std::vector<u8> manifest, signature, archive;
};
}  // namespace

static std::string_view textOf(const std::vector<u8>& bytes) { return {reinterpret_cast<const char*>(bytes.data()), bytes.size()}; }

static bool fetch(const UpdateJob& job, Release& release, std::string& error) {
    const auto get = [&](const std::string& name, std::size_t limit, const DownloadProgress& progress, std::vector<u8>& body) {
        return Updater_FetchRelease(Updater_AssetUrl(job.version, name), limit, job.generation, progress, body, error);
    };
    return get("manifest.json", LongestText, {}, release.manifest) && get("manifest.json.minisig", LongestText, {}, release.signature) &&
           get(UpdateFiles_ArchiveName(job.version, ThisUpdatePlatform), MostUpdateFile, Updater_OnDownloadProgress, release.archive);
}

static UpdateResult verify(const UpdateJob& job, const Release& release, UpdateArchiveEntries& entries) {
    const UpdateResult result = UpdateSig_VerifyUpdate(
        {job.key, textOf(release.manifest), textOf(release.signature), job.version, job.runningVersion, ThisUpdatePlatform, release.archive});
    if (result != UpdateResult::Ok) return result;
    return UpdateZip_ReadArchive(release.archive, UpdateFiles_ArchiveKindForPlatform(ThisUpdatePlatform), job.version, entries);
}

static void stage(const UpdateJob& job, const UpdateArchiveEntries& entries) {
    if (!Updater_ClaimStaging(job.generation)) return;  // the player has cancelled
    UpdateResult result = UpdateResult::FileFailed;
    UpdateStagedFiles staged;
    try {
        UpdateFileOps disk;
        result = UpdateInstall_Stage(disk, job.program, entries, staged);
    } catch (...) {  // a remaining claim would block the updater until the program ends
    }
    Updater_EndStaging(job.generation, result, std::move(staged));
}

static void download(const UpdateJob& job) {
    Updater_SetStatus(job.generation, UpdaterState::Downloading, "", 0);
    UpdateArchiveEntries entries;
    {
        Release release;
        std::string error;
        if (!fetch(job, release, error)) return Updater_SetStatus(job.generation, UpdaterState::DownloadFailed, "download failed: " + error, -1);
        Updater_SetStatus(job.generation, UpdaterState::Verifying, "", -1);
        if (const UpdateResult result = verify(job, release, entries); result != UpdateResult::Ok)
            return Updater_SetStatus(job.generation, UpdaterState::FailedVerification, std::string("verification failed: ") + UpdateFiles_ResultText(result),
                                     -1);
    }
    stage(job, entries);
}

void Updater_DownloadWorker(const UpdateJob& job) {
    try {
        download(job);
    } catch (...) { Updater_SetStatus(job.generation, UpdaterState::DownloadFailed, "download failed: internal error", -1); }
}
