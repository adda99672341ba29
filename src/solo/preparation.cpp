/*
 * Scans the installed tracks, publishes what the scan found, and only then starts the requested
 * job. `StartTrackPublication` puts off the ordinary publication and starts the scan;
 * `Preparation_Step` hands the result to the `PublicationRun` and starts the job once that is
 * done. The functions share one `Preparation`, so a second request is refused while one is
 * pending. Once put off, the ordinary publication is resumed after success, failure and cancelling
 * alike.
 */
#include "solo/preparation.h"
#include "core/job.h"
#include "psx/disc/assets.h"
#include "solo/publication.h"
#include "solo/runtime_files.h"
#include "solo/runtime_job.h"

#include <SDL3/SDL_timer.h>

namespace {

struct Preparation {
    Job<StorePublication> scan;
    bool isDropped = false;  // the result of the running scan is no longer needed

    PublicationRun run;

    JobKind kind = JobKind::None;
    std::vector<std::string> arguments;
};
Preparation& state() {
    static Preparation* const preparation = new Preparation;  // never destroyed; `Solo_ShutdownAll` asks the scan to stop
    return *preparation;
}

// Needs at least two arguments, or the insertion would be past the end: {a, b, c} becomes {a, b,
// path, c}.
bool addSources(Preparation& s) {
    constexpr std::size_t Place = 2;  // `path` follows the command and its first argument
    std::string path;
    if (!SoloJob_WriteJsonFile(s.run.trackSources(), "export-sources", JobFile::Options, path)) return false;
    s.arguments.insert(s.arguments.begin() + Place, path);
    return true;
}

void startJob(Preparation& s) {
    const bool isPublished = s.run.failure().empty();
    // A failed entry keeps the job from starting, so the ordinary publication is still needed;
    // after success, false tells it that the work is done.
    SoloInstalls_ResumeStorePublication(!isPublished);
    if (!isPublished) return SoloJob_Fail("publish", s.run.failure());
    if (s.kind == JobKind::Export && !addSources(s))
        return SoloJob_Fail("export", "Could not save the track source list. Check free space and folder permissions.");
    SoloJob_EndPreparation();
    if (SoloJob_Start(s.kind, s.arguments, UsualJobMs)) return;
    SoloJob_CleanupFiles();
    SoloJob_Fail("start", "the runtime is missing");
}

}  // namespace

bool StartTrackPublication(std::vector<std::string> arguments, JobKind kind) {
    Preparation& s = state();
    if (Solo_GetJobState() == SoloJobState::Running || Solo_IsPreparationPending() || !Solo_IsRuntimeInstalled()) return false;
    SoloJob_BeginPreparation(kind, "Verifying installed tracks");
    if (const std::string problem = Solo_FindLink(); !problem.empty()) {
        SoloJob_Fail("link", problem);
        return true;
    }
    SoloInstalls_PutOffStorePublication();
    s.kind = kind;
    s.arguments = std::move(arguments);
    // This can be cleared only because the pending check above has ruled out an older scan whose
    // dropped result might still arrive.
    s.isDropped = false;
    const auto scan = [assets = Assets_GetDir(), withSources = kind == JobKind::Export] { return SoloTracks_ScanTask(assets, withSources); };
    if (s.scan.start(scan)) return true;
    SoloInstalls_ResumeStorePublication(true);
    SoloJob_Fail("publish", "The installed tracks can't be looked through now.");
    return true;
}

bool Solo_IsPreparationPending() { return !state().scan.isIdle() || state().run.isRunning(); }

void Preparation_Step() {
    Preparation& s = state();
    // A dropped result is taken as well, so it leaves the job without being published.
    if (auto result = s.scan.take(); result && !s.isDropped) {
        s.run.begin(std::move(*result));
        SoloJob_SetStatus("Publishing track entries");
    }
    if (s.run.isRunning() && s.run.step()) startJob(s);
}

void Preparation_Cancel() {
    Preparation& s = state();
    s.scan.askToStop();
    s.isDropped = true;
    s.run.drop();
    SoloInstalls_ResumeStorePublication(true);
}
