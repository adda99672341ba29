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
    bool isDropped = false;  // its result is wanted no more

    bool isPublishing = false;
    StorePublication publication;
    std::size_t next = 0;
    std::string failure;  // the first one

    JobKind kind = JobKind::None;
    std::vector<std::string> arguments;
};
Preparation& state() {
    static Preparation preparation;
    return preparation;
}

void takeScan(Preparation& s, JobResult<StorePublication> result) {
    if (s.isDropped) return;
    s.publication = std::move(result.value).value_or(StorePublication{});
    s.failure = result.value ? s.publication.firstFailure : result.failure;
    for (const std::string& note : s.publication.notes) Solo_Log(note);
    s.next = 0;
    s.isPublishing = true;
    SoloJob_SetStatus("Publishing track entries");
}

void publishSome(Preparation& s) {  // as many as a frame has time for
    constexpr u64 TimeNs = 2'000'000;
    const u64 start = SDL_GetTicksNS();
    do {
        std::string failure;
        const bool isDone = SoloPublish_PublishEntry(s.publication.entries[s.next++], s.publication, failure);
        if (!isDone && s.failure.empty()) s.failure = failure;
    } while (s.next < s.publication.entries.size() && SDL_GetTicksNS() - start < TimeNs);
}

bool addSources(Preparation& s) {
    constexpr std::size_t Place = 2;  // behind the command and its first argument
    std::string path;
    if (!SoloJob_WriteJsonFile(s.publication.trackSources, "export-sources", JobFile::Options, path)) return false;
    s.arguments.insert(s.arguments.begin() + Place, path);
    return true;
}

void startJob(Preparation& s) {
    s.isPublishing = false;
    SoloInstalls_ResumeStorePublication();
    if (!s.failure.empty()) return SoloJob_Fail("publish", s.failure);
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
    if (SoloRoom_SoloFolderIsLink()) {
        SoloJob_Fail("link", "The solo folder is a link. Make it a normal folder inside the client folder.");
        return true;
    }
    SoloInstalls_CancelStorePublication(true);
    s.kind = kind;
    s.arguments = std::move(arguments);
    s.isDropped = false;
    const auto scan = [assets = Assets_GetDir(), withSources = kind == JobKind::Export] { return SoloTracks_ScanTask(assets, withSources); };
    if (!s.scan.start(scan)) SoloJob_Fail("publish", "The installed tracks can't be looked through now.");
    return true;
}

bool Solo_IsPreparationPending() { return !state().scan.isIdle() || state().isPublishing; }

void Preparation_Step() {
    Preparation& s = state();
    if (auto result = s.scan.take()) takeScan(s, std::move(*result));
    if (!s.isPublishing) return;
    if (s.next < s.publication.entries.size()) return publishSome(s);
    startJob(s);
}

void Preparation_Cancel() {
    Preparation& s = state();
    s.isDropped = true;
    s.isPublishing = false;
    SoloInstalls_ResumeStorePublication();
}
