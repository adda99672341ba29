/*
 * Connects the background jobs of the track service with the lists and the download status that
 * the rest of the program reads. The start functions begin a job and note it in the shared state
 * `s`; `InstallPump_Frame` has to be called regularly to collect results, update the progress text
 * and start follow-up work. Tracks and racers share one download status, so only one install runs
 * at a time. After a track is installed, its older revisions are removed by a separate job.
 */
#include "tracks/runtime/install_pump.h"

#include "core/log.h"
#include "psx/disc/assets.h"
#include "tracks/asks.h"
#include "tracks/registry/consent.h"
#include "tracks/registry/racer_packages.h"
#include "tracks/service/older_revisions.h"
#include "tracks/service/service_download.h"
#include "tracks/service/service_http.h"
#include "tracks/service/service_jobs.h"

#include <algorithm>
#include <utility>

namespace {
struct Update {
    std::string pin;
    std::vector<std::string> uuids;  // UUIDs under which older revisions of the track may be installed
};
struct {
    Offers<CustomDedavRevision> tracks;
    Offers<NativeRacerCatalogueEntry> racers;
    ModDownload download;
    std::vector<std::string> uuids;  // UUIDs under which older revisions of the track that is being downloaded may be installed
    u64 expectedBytes = 0, receivedBefore = 0;
    std::vector<Update> updates;   // installed tracks whose older revisions still have to be removed
    Job<int> cleaning;             // the job that removes the older revisions of one of these tracks
    bool lacksMusicCheck = false;  // true: the catalogue still has to be searched for music that installed tracks lack
} s;

// Does nothing until a result is there. A failed refresh keeps the rows of an earlier one, so the
// state stays Ready and only the message tells of the failure; without earlier rows it becomes
// Failed. A successful but empty list counts as Ready. The generation grows with failures too.
template <class Row, class Result> void takeOffers(Offers<Row>& offers, std::optional<JobResult<Result>> result, std::vector<Row> Result::*rows) {
    if (!result) return;
    if (result->value) offers.rows = std::move(*result->value.*rows);
    offers.message = result->failure;
    offers.state = offers.rows.empty() && !result->value ? OfferState::Failed : OfferState::Ready;
    ++offers.generation;
}

void takeTracks() {
    auto result = TrackService_TakeCatalogue();
    if (!result) return;
    // Copied before `result` is moved away. A failure text takes precedence over this note.
    const std::string note = result->value ? result->value->message : "";
    takeOffers(s.tracks, std::move(result), &CatalogueResult::catalogue);
    if (s.tracks.message.empty()) s.tracks.message = note;
    if (!s.tracks.message.empty()) ApLog_Print("[Dedav] refresh: %s\n", s.tracks.message.c_str());
    s.lacksMusicCheck = s.tracks.state == OfferState::Ready;
}

// Wraps the plain list of racers, because `takeOffers` needs a member to point to.
struct RacerList {
    std::vector<NativeRacerCatalogueEntry> rows;
};
void takeRacers() {
    auto result = TrackService_TakeRacerList();
    if (!result) return;
    JobResult<RacerList> list = {{}, result->failure};
    if (result->value) list.value = RacerList{std::move(*result->value)};
    takeOffers(s.racers, std::optional(std::move(list)), &RacerList::rows);
    if (!s.racers.message.empty()) ApLog_Print("[Racers] catalogue: %s\n", s.racers.message.c_str());
}

// Leaves the id in place, so the final message still belongs to the track or racer that was
// installed.
void end(std::string message) {
    s.download.isRunning = false;
    s.download.message = std::move(message);
}

void takeTrack() {
    const auto result = TrackService_TakeRevisionResult();
    if (!result) return;
    if (!result->value) {
        ApLog_Print("[Dedav] install: %s\n", result->failure.c_str());
        return end(result->failure);
    }
    const auto& [pin, notes] = *result->value;
    // Queued before the publication, which may fail: the files are installed by then, so the older
    // revisions have to go in either case. `s.uuids` still belongs to this track because no other
    // install can start while one is running.
    s.updates.push_back({pin, s.uuids});
    std::string failure;
    if (!Solo_PublishPackageDescriptors(pin, failure)) return end("Files installed, but Play Solo publication failed: " + failure.substr(0, 170));
    end(notes.empty() ? "Installed. Files verified and listed in Play Solo." : notes);
}

// The latest update comes first: an earlier update of the same track would remove the latest one.
void removeOlderRevisions() {
    // Collects a finished job so that the next one can start; its result isn't used. Removal waits
    // while a seed is being made.
    s.cleaning.take();
    if (s.updates.empty() || !s.cleaning.isIdle() || Solo_IsSeedBeingMade()) return;
    // A copy, since `pop_back` destroys the entry while its UUIDs are still needed below. If the
    // job can't be started, the entry stays queued for a later frame.
    const Update update = s.updates.back();
    if (!s.cleaning.start([assets = Assets_GetDir(), update] { return OlderRevisions_Remove(assets, update.pin, update.uuids); })) return;
    s.updates.pop_back();
    // Drops waiting updates that share a UUID with this one. If revisions 1 and 2 of a track were
    // installed in turn, the job for 2 starts and the entry for 1 is dropped.
    std::erase_if(s.updates, [&update](const Update& earlier) { return std::ranges::find_first_of(earlier.uuids, update.uuids) != earlier.uuids.end(); });
}

void takeRacer() {
    const auto result = TrackService_TakeRacerInstallResult();
    if (!result) return;
    if (!result->value) ApLog_Print("[Racers] install: %s\n", result->failure.c_str());
    if (result->value) RacerPackages_Changed();
    end(result->value ? "Installed and verified." : result->failure);
}

void tellProgress() {
    std::string busy;
    // The service's counter is not reset for each download, so the value from the start is
    // subtracted. With 4,000,000 bytes expected, 3,000,000 received show as 75%; from 100% on, the
    // text is "Checking...". An expected size of 0 gives no percentage, and a text from
    // `TrackService_GetBusyWait` replaces them all.
    const u64 received = TrackService_GetReceivedBytes() - s.receivedBefore;
    const u64 percent = s.expectedBytes ? std::min<u64>(received * 100 / s.expectedBytes, 100) : 0;
    if (!TrackService_GetBusyWait(busy))
        busy = !s.expectedBytes ? "Downloading..." : percent < 100 ? "Downloading " + std::to_string(percent) + "%" : "Checking...";
    s.download.message = busy;
}

// The job has already been started, or refused, when this is called; a refusal leaves the status
// of the previous download untouched.
bool begin(std::string id, bool isStarted, u64 bytes) {
    if (!isStarted) return false;
    s.download = {std::move(id), "", true};
    s.expectedBytes = bytes;
    s.receivedBefore = TrackService_GetReceivedBytes();
    return true;
}

// Each size is widened before adding, so the sum can't overflow 32 bits.
u64 sizeOf(const CustomDedavRevision& track) { return u64(track.lev.size) + u64(track.vrm.size) + u64(track.music.size); }
}  // namespace

const Offers<CustomDedavRevision>& InstallPump_Tracks() { return s.tracks; }
const Offers<NativeRacerCatalogueEntry>& InstallPump_Racers() { return s.racers; }
const ModDownload& InstallPump_Download() { return s.download; }

void InstallPump_RefreshTracks() {
    // A list that is Ready stays so during a refresh, and its rows can still be used; Loading is
    // shown only if there is no such list.
    if (TrackCatalogue_StartRefresh(Assets_GetDir(), s.tracks.rows) && s.tracks.state != OfferState::Ready) s.tracks.state = OfferState::Loading;
}
void InstallPump_RefreshRacers() {
    if (RacerDownload_StartListFetch() && s.racers.state != OfferState::Ready) s.racers.state = OfferState::Loading;
}

std::string ModDownload_Id(const CustomDedavRevision& track) {
    // Contains the id of the level file, so two revisions with the same version text still differ.
    // Track ids start with a number and racer ids with "racer:", so they can't be mixed up.
    return std::to_string(track.trackId) + ":" + track.folder + ":" + track.version + ":" + std::to_string(track.lev.id);
}
std::string ModDownload_Id(const NativeRacerCatalogueEntry& racer) { return "racer:" + racer.id; }

bool InstallPump_StartTrack(const CustomDedavRevision& track) {
    if (s.download.isRunning) return false;
    RevisionInstall install = {track, {}, Assets_GetDir()};
    // A relic companion is installed in the same job, so its size counts towards the progress as
    // well.
    if (const CustomDedavRevision* const companion = TrackService_FindRelicCompanion(s.tracks.rows, track)) install.companion = *companion;
    s.uuids = TrackPage_PackageUuids(track);
    const u64 bytes = sizeOf(track) + (install.companion ? sizeOf(*install.companion) : 0);
    return begin(ModDownload_Id(track), TrackService_StartRevisionInstall(install), bytes);
}
bool InstallPump_StartRacer(const NativeRacerCatalogueEntry& racer) {
    // The progress is measured against `MostRacerModelBytes`, not against a size given by the
    // racer's entry.
    return !s.download.isRunning && begin(ModDownload_Id(racer), RacerDownload_StartInstall(racer, RacerStore_Folder(Assets_GetDir())), MostRacerModelBytes);
}

// Results are taken before the follow-up work, so a track that finishes in this frame is already
// queued when `removeOlderRevisions` runs.
void InstallPump_Frame() {
    takeTracks();
    takeRacers();
    if (s.download.isRunning) tellProgress();
    takeTrack();
    takeRacer();
    removeOlderRevisions();
    TrackService_PollInstalledSweep();
    if (!s.lacksMusicCheck || s.download.isRunning || Consent_GetState().state == ListState::Checking) return;
    // The flag stays set if the sweep can't be started, so the next frame tries again.
    s.lacksMusicCheck = !TrackService_StartInstalledSweep(s.tracks.rows, Assets_GetDir());
}
