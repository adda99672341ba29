// The thread that downloads and verifies the offered release, and prepares its files for the install.
#include "updater/release_http.h"
#include "updater/update_sig.h"
#include "updater/updater_work.h"

static constexpr std::size_t LongestText = 4096;

// Nothing may be written before the files are verified. Empty: a failure.
static UpdateArchiveEntries fetchVerified(const UpdateJob& job) {
    std::vector<u8> manifest, signature, archive;
    std::string error;
    const auto fetch = [&](const std::string& name, std::size_t limit, std::vector<u8>& body, const DownloadProgress& progress = {}) {
        return Updater_FetchRelease(Updater_AssetUrl(job.version, name), limit, job.generation, progress, body, error);
    };
    const bool isFetched = fetch("manifest.json", LongestText, manifest) && fetch("manifest.json.minisig", LongestText, signature) &&
                           fetch(UpdateFiles_ArchiveName(job.version, ThisUpdatePlatform), MostUpdateFile, archive, Updater_OnDownloadProgress);
    if (!isFetched) {
        Updater_SetStatus(job.generation, UpdaterState::DownloadFailed, "download failed: " + error, -1);
        return {};
    }
    Updater_SetStatus(job.generation, UpdaterState::Verifying, "", -1);
    UpdateArchiveEntries entries;
    UpdateResult result =
        UpdateSig_VerifyUpdate({job.key, Text_Of(manifest), Text_Of(signature), job.version, job.runningVersion, ThisUpdatePlatform, archive});
    if (result == UpdateResult::Ok) result = UpdateZip_ReadArchive(archive, UpdateFiles_ArchiveKindForPlatform(ThisUpdatePlatform), job.version, entries);
    if (result != UpdateResult::Ok)
        Updater_SetStatus(job.generation, UpdaterState::FailedVerification, std::string("verification failed: ") + UpdateFiles_ResultText(result), -1);
    return entries;
}

void Updater_DownloadWorker(const UpdateJob& job) {
    Updater_SetStatus(job.generation, UpdaterState::Downloading, "", 0);
    const UpdateArchiveEntries entries = fetchVerified(job);
    // `Updater_ClaimStaging` returns false if this download isn't wanted any more, or if another one is being staged.
    if (entries.empty() || !Updater_ClaimStaging(job.generation)) return;
    UpdateResult result = UpdateResult::FileFailed;
    UpdateStagedFiles staged;
    try {
        UpdateFileOps disk;
        result = UpdateInstall_Stage(disk, job.program, entries, staged);
    } catch (...) {  // the claim must end below, or it would block the updater until the program ends
    }
    Updater_EndStaging(job.generation, result, std::move(staged));
}
