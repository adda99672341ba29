// Publishes installed tracks to the solo runtime.
#include "core/files.h"
#include "core/utf8.h"
#include "psx/disc/assets.h"
#include "solo/installed_tracks.h"
#include "solo/preparation.h"
#include "solo/runtime_files.h"
#include "solo/solo_folder.h"
#include "solo/track_publication.h"

#include <SDL3/SDL_timer.h>
#include <nlohmann/json.hpp>

using nlohmann::json;
using Kind = StorePublicationEntryKind;

namespace {

constexpr std::size_t LongestMessage = 170;

std::string shortMessage(const std::string& text) { return std::string(Utf8_Cut(text, LongestMessage)); }

bool writeRelicOnlyList(const StorePublicationEntry& entry, StorePublication&, std::string& failure) {
    std::string reason;
    if (SoloFolder_WriteDescriptor(SoloFolder::Pairs, "mode-pairs.json", entry.descriptor, &reason)) return true;
    Solo_Log("mode pairs for the solo runtime not written: " + reason);
    failure = shortMessage("Could not write solo/pairs/mode-pairs.json: " + reason);
    return false;
}

// Removes the track's descriptors that name exactly `files`. Unless `uuid` is empty, the descriptors must also have this uuid.
void retire(const StorePublicationEntry& entry, const json& files, const std::string& uuid, const char* why) {
    // A missing descriptor has null as its files. If `files` could be null too, the comparison
    // below would match names for which there is no descriptor.
    if (!files.is_array()) return;
    const std::string beside = SoloFolder_BesideFileName(entry.trackKey, entry.revision, SoloFolder_BuildText(files));
    for (const std::string& name : {SoloFolder_DescriptorFileName(entry.trackKey, entry.revision), beside}) {
        for (const char* const folder : {SoloFolder::Tracks, SoloFolder::NeedsLaps}) {
            const json old = SoloFolder_ReadDescriptor(folder, name);
            // The comparison of files has to come first: only an object can pass it, and value()
            // throws on anything else.
            if (SoloFolder_FilesOf(old) == files && (uuid.empty() || old.value("uuid", json()) == uuid)) SoloFolder_Retire(folder, name, why);
        }
    }
}

bool retireRelicRace(const StorePublicationEntry& entry, StorePublication&, std::string&) {
    // For this kind the entry's text is the bare array of files, not a descriptor. A failed
    // removal is only logged.
    retire(entry, json::parse(entry.descriptor, nullptr, false), "", "it is the Relic Race file of a split track");
    return true;
}

bool retireReplaced(const StorePublicationEntry& entry, StorePublication& publication, std::string&) {
    const json old = json::parse(entry.descriptor, nullptr, false);
    const std::string uuid = old.value("uuid", "");
    // The old descriptor goes only once the newer cut is published. publishTrack records that in
    // `published`, so the entry of the replacing package has to come earlier in the list.
    if (publication.published.contains(entry.replacingPackage) && !uuid.empty())
        retire(entry, SoloFolder_FilesOf(old), uuid, "a newer cut of the same package is listed");
    return true;
}

bool handOver(const StorePublicationEntry& entry, StorePublication& publication, std::string& failure) {
    if (!publication.published.contains(entry.replacingPackage)) return true;
    std::string reason;
    // Here the entry's text is the uuid. With mustRetire false, only laps that couldn't be written
    // count as a failure; an old file that can't be removed doesn't.
    if (SoloPublish_MoveLaps({entry.trackKey, entry.revision, entry.descriptor, entry.replacingTrackKey, entry.revision}, false, reason)) return true;
    failure = (entry.title.empty() ? entry.trackKey : entry.title) + ' ' + entry.revision + ": " + reason;
    return false;
}

bool publishTrack(const StorePublicationEntry& entry, StorePublication& publication, std::string& failure) {
    constexpr std::size_t LongestRevision = 16, CutRevision = 13;
    std::string reason;
    const PublicationContext context = {&publication.installed, publication.isOfOnePackage};
    // A track whose descriptor is in place already skips the work but still counts as published,
    // since the entries for replaced files and key handover depend on it.
    if (entry.isInPlace || SoloPublish_TrackDescriptor(entry.kind, entry.trackKey, entry.revision, entry.descriptor, context, reason)) {
        publication.published.insert(entry.package);
        return true;
    }
    const std::string label = SoloFolder_PackageLabel(entry.title.empty() ? entry.trackKey : entry.title, entry.package), &revision = entry.revision;
    Solo_Log("package descriptor not published: " + label + ' ' + revision + ": " + reason);
    failure = shortMessage(label + ' ' + (revision.size() > LongestRevision ? revision.substr(0, CutRevision) + "..." : revision) + ": " + reason);
    return false;
}

}  // namespace

bool SoloPublish_PublishEntry(const StorePublicationEntry& entry, StorePublication& publication, std::string& failure) {
    switch (entry.kind) {
    case Kind::RelicOnlyList: return writeRelicOnlyList(entry, publication, failure);
    case Kind::RelicLeftOut: return retireRelicRace(entry, publication, failure);
    case Kind::ReplacedFiles: return retireReplaced(entry, publication, failure);
    case Kind::KeyHandover: return handOver(entry, publication, failure);
    // Each kind not named above ends here, so a new kind without a case of its own is published as
    // a track.
    default: return publishTrack(entry, publication, failure);
    }
}

void PublicationRun::begin(JobResult<StorePublication> scan) {
    drop();
    m_isRunning = true;
    m_failure = scan.failure;
    // A failed scan still leaves the run marked as running, so the caller's next step() ends it
    // and the failure is reported the same way as others.
    if (!scan.value) return;
    m_publication = std::move(*scan.value);
    m_failure = m_publication.firstFailure;
    for (const std::string& note : m_publication.notes) Solo_Log(note);
}

// The clock is read after an entry, so a call with entries left handles at least one, and a slow
// entry can exceed the 2 ms. With entries of 0.9 ms, the call returns false after the third, at
// 2.7 ms.
bool PublicationRun::step() {
    constexpr u64 TimeNs = 2'000'000;
    const u64 start = SDL_GetTicksNS();
    while (m_next < m_publication.entries.size()) {
        std::string failure;
        // m_next moves on before the result is known, so a failed entry isn't tried again. Later
        // entries still run, and the first failure is the one that is kept.
        if (!SoloPublish_PublishEntry(m_publication.entries[m_next++], m_publication, failure) && m_failure.empty()) m_failure = failure;
        if (SDL_GetTicksNS() - start >= TimeNs) return false;
    }
    m_isRunning = false;
    return true;
}

namespace {
// Nothing locks this state, so the functions below that use it belong on one thread.
struct Background {
    Job<StorePublication> scan;
    PublicationRun run;
    bool isDropped = false;  // the result of the running scan is no longer needed
    bool isWanted = false, isPutOff = false;
    PublicationResult result = PublicationResult::None;
    std::string failure;

    void drop() {
        scan.askToStop();
        // With an idle scan no result is due, so the flag has to be false, or the result of the
        // next scan would be thrown away.
        isDropped = !scan.isIdle();
        isWanted = false;
        run.drop();
    }
};
Background& background() {
    static Background* const state = new Background;  // never destroyed; `Solo_ShutdownAll` stops the scan
    return *state;
}

bool finish(const std::string& failure) {
    if (!failure.empty()) Solo_Log("package descriptor publication failed: " + failure);
    return failure.empty();
}
}  // namespace

void SoloPublish_RequestStorePublication() {
    Background& s = background();
    s.drop();
    s.isWanted = true;
    // Set at once, although the scan starts only in a later pump, so that the caller doesn't take
    // an older result for the answer.
    s.result = PublicationResult::Running;
}

void SoloPublish_PumpStorePublication() {
    Background& s = background();
    if (auto result = s.scan.take(); result && !std::exchange(s.isDropped, false)) s.run.begin(std::move(*result));
    // isWanted stays set until the scan really starts, so a refused start is tried again at the
    // next pump.
    if (s.isWanted && s.scan.isIdle() && !Solo_IsPreparationPending())
        s.isWanted = !s.scan.start([assets = Assets_GetDir()] { return SoloInstalls_Scan(assets); });
    if (!s.run.isRunning() || !s.run.step()) return;
    s.failure = s.run.failure();
    s.result = finish(s.failure) ? PublicationResult::Done : PublicationResult::Failed;
    s.run.drop();
}

bool Solo_IsDescriptorPublicationPending() {
    const Background& s = background();
    return !s.scan.isIdle() || s.run.isRunning() || s.isWanted || s.isPutOff;
}

void SoloInstalls_PutOffStorePublication() {
    Background& s = background();
    // Has to come before drop(), which clears isWanted and the run. `|=` keeps an earlier put-off
    // when this is called twice; a scan already dropped is no request.
    s.isPutOff |= s.isWanted || s.run.isRunning() || (!s.scan.isIdle() && !s.isDropped);
    s.drop();
}

void SoloInstalls_ResumeStorePublication(bool isNeeded) {
    Background& s = background();
    if (!std::exchange(s.isPutOff, false)) return;
    if (isNeeded)
        s.isWanted = true;
    else if (!s.isWanted)
        s.result = PublicationResult::Done;
}

void SoloInstalls_StopStorePublication() {
    Background& s = background();
    s.drop();
    s.isPutOff = false;
    s.scan.stop();
}

PublicationResult Solo_TakePublicationResult(std::string& failure) {
    Background& s = background();
    // Has to be filled before the exchange below, which resets Done and Failed to None so that
    // each is reported once. Running stays until the work ends.
    failure = s.result == PublicationResult::Failed ? s.failure : "";
    return s.result == PublicationResult::Running ? s.result : std::exchange(s.result, PublicationResult::None);
}

bool Solo_PublishPackageDescriptors(const std::string& package, std::string& failure) {
    JobResult<StorePublication> scan;
    try {
        scan.value = SoloInstalls_Scan(Assets_GetDir(), package);
    } catch (const std::exception& wrong) { scan.failure = wrong.what(); }
    const bool isFound = scan.value && scan.value->firstFailure.empty();
    if (isFound && Solo_IsDescriptorPublicationPending()) SoloPublish_RequestStorePublication();  // the running scan may have missed this package
    PublicationRun run;
    // A run of its own, separate from the background's, is stepped to its end before this returns;
    // the time limit of step() doesn't shorten the work here.
    for (run.begin(std::move(scan)); !run.step();) {}
    failure = run.failure();
    return finish(failure);
}
