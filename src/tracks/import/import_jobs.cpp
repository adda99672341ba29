/*
 * Runs the two jobs of an import, scanning a patch and installing the chosen tracks, and keeps the
 * import record up to date. The installation works on a scan's report, from which it takes the
 * digest, size and slots for the record. A failed scan is recorded and thrown on with a text for
 * display, while a failed installation is returned in its outcome.
 */
#include "tracks/import/import_jobs.h"

#include "core/files.h"
#include "core/job.h"
#include "core/log.h"
#include "core/refusal.h"
#include "tracks/import/import_folder.h"
#include "tracks/import/older_copies.h"
#include "tracks/import/patch_scan.h"
#include "tracks/refused_file.h"
#include "tracks/registry/track_registry.h"
#include "tracks/store/package_texts.h"

#include <algorithm>

static constexpr const char* Cancelled = "Cancelled";

static ImportAttempt attemptOf(const std::string& patchPath) {
    // The digest stays empty here. Only an installation fills it in, so a failed scan is recorded
    // with just the file's name, size and failure.
    return {.sha256 = "", .file = std::string(Path_BaseName(patchPath)), .bytes = File_Size(patchPath).value_or(0)};
}

static std::string earlierNote(const std::string& assets, const ScanReport& report) {
    const auto entry = ImportRecord_Refresh(assets, report);
    const PatchState state = entry ? PatchState_FromRecord(*entry) : PatchState();
    if (!state.installed) return "";
    const std::string of = state.offered ? " of " + std::to_string(state.offered) : "";
    // 2 of 5 give "Imported before: 2 of 5 tracks"; 1 with an unknown total gives "Imported
    // before: 1 track".
    return "Imported before: " + std::to_string(state.installed) + of + (state.installed == 1 && !state.offered ? " track" : " tracks");
}

static OlderCopies olderCopiesOf(const std::string& assets, const ScanReport& report, const ScanCandidate& candidate) {
    const std::vector<OlderCopy> copies = candidate.isOfferable() ? XdeltaImport_FindOlderCopies(assets, report, candidate) : std::vector<OlderCopy>();
    if (copies.empty()) return OlderCopies::None;
    // One kept copy is enough for Kept, even if there are others that aren't kept.
    return std::ranges::any_of(copies, &OlderCopy::isKept) ? OlderCopies::Kept : OlderCopies::Replaced;
}

std::shared_ptr<ScanReport> XdeltaImport_RunScan(const PatchScanJob& job) {
    ImportAttempt attempt = attemptOf(job.patchPath);
    TrackRegistry_CheckAndWait(TrackRegistry_CachePath(job.assets));
    // This is outside of the `try`, so a job that is stopped during the wait records nothing.
    if (Job_IsStopped()) throw Refusal(Cancelled);
    const std::string tracks = Path_Join(job.assets, "tracks");
    Dir_Create(tracks);
    try {
        const ScanRequest request = {.patchPath = job.patchPath, .discPath = job.discPath, .scratchParent = tracks};
        auto report = std::make_shared<ScanReport>(XdeltaImport_ScanPatch(request, *job.progress));
        report->earlierNote = earlierNote(job.assets, *report);
        for (ScanCandidate& candidate : report->candidates) {
            candidate.olderCopies = olderCopiesOf(job.assets, *report, candidate);
            if (!candidate.isOfferable()) ApLog_Print("[Tracks] %s: %s: %s\n", attempt.file.c_str(), candidate.label.c_str(), candidate.message.c_str());
        }
        return report;
    } catch (const std::exception& failure) {
        attempt.failure = failure.what();
        // A stopped job is recognized by this text alone, which `ImportSha256_HexOfFile` throws as
        // well. If the two texts differed, a cancelled scan would be recorded as a failed patch.
        if (attempt.failure == Cancelled) throw;
        ImportRecord_Update(job.assets, attempt);
        const RefusedFile refused(Made::Patch, attempt.file, failure);
        refused.log();
        throw Refusal(refused.text());
    }
}

InstallOutcome XdeltaImport_RunInstall(const PatchInstallJob& job) {
    ScanReport& report = *job.report;
    InstallOutcome outcome = XdeltaImport_InstallCandidates(report, job.choices, job.assets, job.targets);
    ImportAttempt attempt = attemptOf(job.patchPath);
    // The report describes the file as it was scanned, while the file at the path may have changed
    // or disappeared since.
    attempt.sha256 = report.patch.sha256;
    attempt.bytes = report.patch.bytes;
    attempt.report = &report;
    attempt.failure = outcome.failure;
    // The failure is logged but not thrown, so that tracks listed in `outcome.installed` still get
    // into the record.
    if (!outcome.failure.empty()) RefusedFile(Made::Package, attempt.file, Refusal(outcome.failure)).log();
    for (const std::size_t i : outcome.installed) {
        attempt.installed.push_back(report.candidates[i].slot);
        ApLog_Print("[Tracks] installed %s from %s\n", report.candidates[i].track.package->manifest.pin.c_str(), attempt.file.c_str());
    }
    ImportRecord_Update(job.assets, attempt);
    XdeltaImport_BuildPublications(report, outcome);
    return outcome;
}
