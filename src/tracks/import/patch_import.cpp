/*
 * Keeps the state of the import page and moves it from phase to phase. The player's actions start
 * a file dialog or a background job, and `PatchImport_Poll`, called once a frame, takes their
 * results and chooses the next phase. A scan's report leads to the choices, the kept choices go to
 * the installer, and its outcome becomes the final message. Report and choices belong together:
 * `choices[i]` is about `candidates[i]`, so they are filled together once a scan succeeds.
 */
#include "tracks/import/patch_import.h"

#include "core/files.h"
#include "core/job.h"
#include "core/utf8.h"
#include "psx/disc/assets.h"
#include "psx/disc/disc.h"
#include "tracks/asks.h"
#include "tracks/import/import_jobs.h"
#include "tracks/import/patch_picker.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

static PatchImport s_import;
// Set if the last `goTo` changed the phase; the next poll clears it and does nothing else.
static bool s_isNewStep;
static std::string s_patchPath;
// Shared with the scan job, which counts on its own thread. Each start makes a new counter, so a
// job that was abandoned can't disturb the progress of the next one.
static std::shared_ptr<std::atomic<i32>> s_progress;
static Job<std::vector<PatchState>> s_states;
static Job<std::shared_ptr<ScanReport>> s_scan;
static Job<InstallOutcome> s_install;

std::string PatchImport::nameOf(std::size_t candidate) const {
    const std::string &own = report->candidates[candidate].label, &given = choices[candidate].name;
    return given.empty() ? own : given;
}

static void goTo(ImportPhase phase, std::string message = "") {
    s_isNewStep = s_import.phase != phase;
    s_import.phase = phase;
    s_import.message = std::move(message);
}

// The old states are dropped before the list changes, because they match the files by position.
// The new job gets its own copies of the list and the folder name.
void PatchImport_Rescan() {
    s_states.stop();
    s_import.states.reset();
    s_import.files = XdeltaImport_ListImportFolder(Assets_GetDir());
    if (!s_import.files.empty()) s_states.start([files = s_import.files, assets = Assets_GetDir()] { return XdeltaImport_ComputePatchStates(assets, files); });
}

void PatchImport_PickFile() {
    PatchPicker_Start();
    goTo(ImportPhase::Dialog);
}

static void pollDialog() {
    std::string path;
    const PatchPick pick = PatchPicker_Poll(path);
    // A picked path changes the phase through `SoloImport_Start`. `Idle` is treated like
    // `Nothing`: the page returns to the list instead of waiting for a dialog that no longer
    // exists.
    if (pick == PatchPick::Picked)
        SoloImport_Start(path);
    else if (pick != PatchPick::Waiting)
        goTo(ImportPhase::Patches, pick == PatchPick::NoDialog ? "No file dialog. Use the folder." : "No file chosen.");
}

bool SoloImport_Start(const std::string& patchPath) {
    if (s_import.phase == ImportPhase::Installing) return false;  // the installation still needs the old report
    s_import.report.reset();
    if (Disc_CurrentPath().empty()) {
        goTo(ImportPhase::Patches, "No game disc is mounted.");
        return false;
    }
    s_patchPath = patchPath;
    s_progress = std::make_shared<std::atomic<i32>>();
    // The job gets copies of the paths and shares the counter, so it doesn't depend on this file's
    // variables while it runs.
    const PatchScanJob job = {.patchPath = patchPath, .discPath = Disc_CurrentPath(), .assets = Assets_GetDir(), .progress = s_progress};
    const bool isStarted = s_scan.start([job] { return XdeltaImport_RunScan(job); });
    if (isStarted)
        goTo(ImportPhase::Reading);
    else
        goTo(ImportPhase::Patches, "Could not start the import.");
    return isStarted;
}

void PatchImport_TakeDropped(const std::string& patchPath) {
    if (patchPath.empty())
        goTo(ImportPhase::Patches, "Drop an .xdelta or .vcdiff patch.");
    else
        SoloImport_Start(patchPath);
}

static void takeReport(JobResult<std::shared_ptr<ScanReport>> scan) {
    // Two cases end here: the scan failed and brings its reason, or it worked but found no
    // candidates. Both return to a freshly read list.
    if (!scan.value || (*scan.value)->candidates.empty()) {
        PatchImport_Rescan();
        return goTo(ImportPhase::Patches, scan.value ? "The patch changes no track files." : scan.failure);
    }
    s_import.report = *scan.value;
    // `PatchImport_KeepAll` goes through the choices, so they need their final number first. At
    // the start, whatever can be installed is selected.
    s_import.choices.assign(s_import.report->candidates.size(), {});
    PatchImport_KeepAll();
    goTo(ImportPhase::Choosing);
}

// Expects a report and a valid index. A candidate that can't be installed stays unselected.
void PatchImport_Toggle(std::size_t candidate) {
    if (s_import.report->candidates[candidate].isOfferable()) s_import.choices[candidate].isKept = !s_import.choices[candidate].isKept;
}

void PatchImport_KeepAll() {
    for (std::size_t i = 0; i < s_import.choices.size(); ++i) s_import.choices[i].isKept = s_import.report->candidates[i].isOfferable();
}

void PatchImport_Rename(std::size_t candidate, std::string_view name) {
    constexpr std::size_t LongestName = 128;
    const bool isFine = name.size() <= LongestName && Utf8_IsNormalizedTitle(name);
    s_import.message = isFine ? "" : "Name refused.";
    // Typing the name that the scan found stores an empty text, so the track counts as not
    // renamed. A refused name leaves the earlier choice as it was.
    if (isFine) s_import.choices[candidate].name = name == s_import.report->candidates[candidate].label ? "" : name;
}

void PatchImport_InstallSelected() {
    PatchInstallJob job = {.report = s_import.report, .choices = {}, .patchPath = s_patchPath, .assets = Assets_GetDir()};
    // The job gets the index of each kept candidate, not its position among the kept ones: with
    // candidates 0 and 2 kept, it gets 0 and 2. It also shares ownership of the report, to which
    // these indexes refer.
    for (std::size_t i = 0; i < s_import.choices.size(); ++i)
        if (s_import.choices[i].isKept) job.choices.push_back({i, s_import.choices[i].name});
    // It's enough that the variable exists; its value isn't looked at.
    if (std::getenv("VEK_DEV_IMPORT_ORIGINALS")) job.targets |= ImportOriginals;
    if (job.choices.empty())
        s_import.message = "Nothing selected.";
    else if (s_install.start([job] { return XdeltaImport_RunInstall(job); }))
        goTo(ImportPhase::Installing);
    else
        s_import.message = "Could not start the install.";
}

// Tells Play Solo about the new tracks first, and then moves the laps of replaced copies to them.
// `&=` still makes each call after a failure, so one failed track doesn't hold up the others; the
// result is true only if no call failed.
static bool tellSeeds(const InstallOutcome& outcome) {
    bool isDone = true;
    for (const ImportedTrackNews& track : outcome.news) isDone &= SoloPublish_ImportedTrack(track.trackKey, track.version, track.descriptor, track.needsLaps);
    for (const ReplacedCopy& copy : outcome.replaced) {
        // The new track is found by package and version. If the news has no such track, there is
        // nowhere to move the laps, and the copy is skipped without counting as a failure.
        const auto isNew = [&copy](const ImportedTrackNews& track) { return track.version == copy.newVersion && track.uuid == copy.uuid; };
        if (const auto track = std::ranges::find_if(outcome.news, isNew); track != outcome.news.end())
            isDone &= SoloPublish_MoveImportedLaps(copy.oldKey, copy.oldVersion, copy.uuid, track->trackKey, copy.newVersion);
    }
    return isDone;
}

static std::string countOf(const char* before, std::size_t count, const char* one, const char* many, const char* after) {
    // A count of 0 leaves the sentence out. For example, 2 replaced copies give " Replaced 2 old
    // copies.", and 1 gives " Replaced 1 old copy.".
    return count ? before + std::to_string(count) + (count == 1 ? one : many) + after : "";
}

static std::string messageOf(const InstallOutcome& outcome, bool areSeedsTold) {
    if (!outcome.failure.empty()) return outcome.failure + (areSeedsTold ? "" : " Play Solo publication also failed.");
    if (!areSeedsTold) return "Files installed, but Play Solo publication failed.";
    // Needs the report for the number of tracks that could have been installed: with 5 offered and
    // 3 installed, the text says "Not imported: 2.".
    const std::size_t count = outcome.installed.size(), offered = ScanReport_OfferedSlots(*s_import.report).size();
    std::string text = "Installed " + std::to_string(count) + (count == 1 ? " track" : " tracks") + ". Files verified.";
    text += countOf(" Not imported: ", offered - count, "", "", ".");
    text += countOf(" Replaced ", outcome.replaced.size(), " old copy", " old copies", ".");
    text += countOf(" Kept ", std::size_t(outcome.keptCopies), " old copy", " old copies", " a room uses.");
    return outcome.note.empty() ? text : text + " " + outcome.note;
}

static void takeOutcome(const JobResult<InstallOutcome>& install) {
    // Without an outcome there is nothing to tell, and that isn't a second failure. An outcome
    // that carries a failure is still passed on, because it may list tracks that were installed
    // before.
    const bool areSeedsTold = !install.value || tellSeeds(*install.value);
    // The message has to be built before the report is released below, because `messageOf` reads
    // it.
    goTo(ImportPhase::Done, install.value ? messageOf(*install.value, areSeedsTold) : install.failure);
    s_import.report.reset();
    s_import.choices.clear();
    PatchImport_Rescan();
}

void PatchImport_Cancel() {
    if (s_import.phase == ImportPhase::Installing) return;  // the installation continues, and the page will show its result
    // Both flags have to be taken before `goTo` overwrites the phase. From the other phases, such
    // as `Done`, the message is simply cleared.
    const bool hadReport = s_import.phase == ImportPhase::Reading || s_import.phase == ImportPhase::Choosing;
    const bool hadDialog = s_import.phase == ImportPhase::Dialog;
    PatchPicker_Cancel();
    s_scan.abandon();
    s_import.report.reset();
    s_import.choices.clear();
    goTo(ImportPhase::Patches, hadReport ? "Import cancelled." : hadDialog ? "No file chosen." : "");
    PatchImport_Rescan();
}

const PatchImport& PatchImport_Poll() {
    // Results that are ready in the meantime aren't lost; they wait in their jobs until the next
    // call.
    if (std::exchange(s_isNewStep, false)) return s_import;  // each step is shown for at least a frame
    if (auto states = s_states.take(); states && states->value) s_import.states = std::move(states->value);
    if (s_progress) s_import.progress = *s_progress;
    // The dialog comes before the scan, since a picked file starts one. Any phase change made from
    // here on is shown by the next call before more work is done.
    if (s_import.phase == ImportPhase::Dialog) pollDialog();
    if (auto scan = s_scan.take()) takeReport(std::move(*scan));
    if (auto install = s_install.take()) takeOutcome(*install);
    return s_import;
}
