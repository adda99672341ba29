/*
 * Lists the tracks that the seed needs, works out which missing ones can be downloaded, and
 * installs those one after another. The cached rows feed the player's list as well as the plan,
 * and the plan fills the queue of an install. After the start, `frame` polls the one running
 * download, moves on to the next files, and at the end waits for a new check of the files on disk
 * before it sums up. The state of an install is in `s`, bound to the seed it began with, so a
 * change of room stops it.
 */
#include "ap/runtime/needed_downloads.h"

#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/runtime/features.h"
#include "ap/runtime/seed_track.h"
#include "core/files.h"
#include "core/log.h"
#include "psx/disc/assets.h"
#include "tracks/registry/seed_needs.h"
#include "tracks/registry/seed_provenance.h"
#include "tracks/runtime/install_pump.h"
#include "tracks/service/seed_download.h"
#include "tracks/store/known_tracks.h"
#include "tracks/store/seed_package.h"

#include <algorithm>
#include <tuple>

namespace {
u64 sizeOf(const PinnedFiles& files) { return u64(files.levBytes) + u64(files.vrmBytes); }
TrackFilePair pairOf(const PinnedFiles& files) { return {files.levSha256, files.vrmSha256, u32(files.levBytes), u32(files.vrmBytes)}; }
const PlanPackage& trackAt(i32 package) { return ContentPlan_Get().packages[std::size_t(package)]; }

// Asks the registry first and falls back on the built-in pins, which are looked up by the hashes
// of both files. `place` is only meaningful if the result is true.
bool findMain(i32 package, DedavProvenance& place) {
    const PinnedFiles& files = trackAt(package).files;
    const SeedTrackOrigin origin = Registry_RelicTargetsCached(package, pairOf(files), place);
    return origin == SeedTrackOrigin::Found || origin == SeedTrackOrigin::FoundWhileChecking ||
           BuiltinPins_RetailIdentity(files.levSha256, files.vrmSha256, place);
}

bool findRelic(const PlanPackage& track, DedavProvenance& place) {
    const PinnedFiles& files = track.relicFiles;
    const SeedTrack wanted = {track.contentId, track.displayName,   track.relicRevision, files.levSha256,
                              files.vrmSha256, u32(files.levBytes), u32(files.vrmBytes), true};
    // The call needs this, but its content isn't used.
    ManagerPackageState folder;
    return RelicRace_LocateDownload(Assets_GetDir(), wanted, place, folder);
}

bool find(i32 package, bool forRelicRace, DedavProvenance& place) { return forRelicRace ? findRelic(trackAt(package), place) : findMain(package, place); }

ConsentQuery consentFor(i32 serviceTrackId, const PlanPackage& track) { return {serviceTrackId, 0, DedavPermission::NotStated, track.contentId}; }

// A track that isn't missing keeps a size of 0 and the source `ByHand`, yet still gets its number
// at the service.
NeededTrackRow rowOf(i32 package, const NeededTrack& check) {
    const PlanPackage& track = trackAt(package);
    NeededTrackRow row = {package, track.displayName, track.author, track.revision, track.contentId, 0, check};
    DedavProvenance main, relic;
    const bool isMainThere = findMain(package, main), lacksMain = !check.hasMainFiles, lacksRelic = !check.hasRelicFiles;
    row.serviceTrackId = isMainThere ? main.trackId : 0;
    if (!check.isMissing()) return row;
    row.bytes = (lacksMain ? sizeOf(track.files) : 0) + (lacksRelic ? sizeOf(track.relicFiles) : 0);
    // Each missing part needs a known place. If both parts are missing and only the main files can
    // be located, the track stays `ByHand` as a whole.
    const bool canBeHad = (!lacksMain || isMainThere) && (!lacksRelic || findRelic(track, relic));
    if (!canBeHad) return row;
    const ConsentDecision consent = Consent_IsDownloadAllowed(consentFor(lacksMain ? main.trackId : relic.trackId, track));
    // Any answer but `Allowed` counts as a refusal, including one that is still undecided.
    row.source = consent == ConsentDecision::Allowed ? TrackSource::Download : TrackSource::AuthorRefuses;
    return row;
}

// The venue isn't a package of the plan, so its index is -1 and `explain` skips it. It still
// counts among the rows, so while it isn't ready the plan can't say that all is ready.
NeededTrackRow rowOfVenue() {
    const bool isReady = SeedTrack_IsVenueReady();
    return {-1,
            "Malgrim Vortex",
            "",
            "",
            "malgrim-vortex",
            0,
            {isReady ? ManagerState::Ready : ManagerState::NotInstalled, "Comes with the game in tracks/malgrim-vortex."},
            TrackSource::WithTheGame};
}

struct {
    std::vector<NeededTrackRow> rows;
    // The values that the rows were computed from; if one of them differs, all rows are built
    // anew.
    std::tuple<u64, u32, u32, u32, u32, ListState, ListState> validFor;
} s_known;

// One queued track can take two downloads, one for each flag.
struct Wanted {
    i32 package;
    bool lacksMain, lacksRelic;  // missing files: those of the track, and those of its Relic Race
};
struct Install {
    // `isEnding` means that the downloads are over and the new check of the files is awaited;
    // `isRunning` stays true until then.
    bool isRunning = false, isFetching = false, forRelicRace = false, isEnding = false;
    u64 seed = 0;
    std::vector<Wanted> queue;
    std::size_t at = 0;  // index in `queue` of the track that is being downloaded
    std::string text, failure;
} s;

// Also writes to the log, which is why `watchDownload` sets the progress text directly: it runs in
// every frame.
void tell(const std::string& text) {
    s.text = text;
    ApLog_Print("[CustomTracks] Current Seed: %s\n", text.c_str());
}

// Needs `s.at` to be a valid index, so it can't be called once the queue is finished.
std::string title() { return trackAt(s.queue[s.at].package).displayName + (s.forRelicRace ? " Relic Race files" : ""); }
std::string position() { return std::to_string(s.at + 1) + " of " + std::to_string(s.queue.size()); }

// Reads `s.forRelicRace` to choose pins and version, so the flag must be set before. Both kinds of
// files name the same folder, and a Relic Race without a revision of its own uses the track's.
SeedTrackDownload downloadOf(i32 package, const DedavProvenance& place) {
    const PlanPackage& track = trackAt(package);
    const PinnedFiles& pins = NeededTrack_Pins(track, s.forRelicRace);
    const std::string tracks = Path_Join(Assets_GetDir(), "tracks");
    const RelicTargets& times = track.relicTargets;
    return {.tracksFolder = tracks,
            .folder = Path_Join(tracks, track.contentId),
            .trackId = place.trackId,
            .levMediaId = place.levMediaId,
            .vrmMediaId = place.vrmMediaId,
            .address = {},
            .version = s.forRelicRace && !track.relicRevision.empty() ? track.relicRevision : track.revision,
            .levSha256 = pins.levSha256,
            .vrmSha256 = pins.vrmSha256,
            .levBytes = u32(pins.levBytes),
            .vrmBytes = u32(pins.vrmBytes),
            .packageUuid = track.uuid,
            .title = track.displayName,
            .author = track.author,
            .trackKey = track.contentId,
            .race = {track.laps, times.sapphire, times.gold, times.platinum}};
}

bool fetchNext() {
    const i32 package = s.queue[s.at].package;
    DedavProvenance place;
    s.isFetching = find(package, s.forRelicRace, place) && TrackDownload_Start(downloadOf(package, place));
    if (s.isFetching)
        ApLog_Print("[CustomTracks] Current Seed: %s located: Dedav track %d, files %d and %d, installed only if they equal the room's pins\n", title().c_str(),
                    place.trackId, place.levMediaId, place.vrmMediaId);
    return s.isFetching;
}

// The new check clears the "checked" flag, so `summarize` can't run on results from before the
// download.
void endWith(const std::string& failure) {
    s.isFetching = false;
    s.isEnding = true;
    s.failure = failure;
    NeededTracks_Check();
}

// A track's main files come before those of its Relic Race.
void advance() {
    // For a track that lacks both kinds, the first call only switches to the Relic Race files; the
    // second one moves `s.at` on. So `s.at` is also the number of tracks completed, and a track
    // whose second download fails isn't counted.
    const bool isTrackDone = s.forRelicRace || !s.queue[s.at].lacksRelic;
    s.forRelicRace = !isTrackDone;
    if (isTrackDone && ++s.at < s.queue.size()) s.forRelicRace = !s.queue[s.at].lacksMain;
    // Must precede `fetchNext` and `title`, which both read the queue at `s.at`.
    if (s.at == s.queue.size()) return endWith("");
    if (!fetchNext()) endWith(title() + ": could not start the download.");
}

void watchDownload() {
    const DownloadStatus status = TrackDownload_GetStatus();
    if (status.state == DownloadState::Working)
        s.text = position() + ": " + status.text;
    else if (status.state == DownloadState::Finished)
        advance();
    else
        endWith(title() + ": " + status.text);
}

void summarize() {
    const std::string ready = "Ready: " + std::to_string(SeedTracks_CountReady()) + " / " + std::to_string(SeedTracks_Rows().size()) + ".";
    const auto count = std::to_string(s.at);
    // Looks only at the tracks completed before `s.at`. The index into `NeededTracks_Get` holds
    // because `frame` has compared the seed first; after a change of rooms that list can be empty.
    const bool isGood = std::all_of(s.queue.begin(), s.queue.begin() + std::ptrdiff_t(s.at), [](const Wanted& track) {
        return NeededTracks_Get()[std::size_t(track.package)].isReady() && NeededTracks_IsPublished(track.package);
    });
    // With a failure, the text depends on whether a track was completed before it; a long failure
    // is then cut to 160 characters so that the count still follows.
    if (s.failure.empty())
        tell((isGood ? "Installed " + count + ". Files verified. " : "Files installed, but verification or Play Solo publication failed. ") + ready);
    else if (!s.at)
        tell(s.failure + " " + ready);
    else
        tell(s.failure.substr(0, 160) + " Installed " + count + " before it" + (isGood ? ". " : "; verification or Play Solo publication also failed. ") +
             ready);
    s.isRunning = false;
}

void frame(GameState&) {
    if (!s.isRunning) return;
    // Comes before everything else, since the indices in the queue belong to the packages of the
    // old seed.
    if (SeedNeeds_Binding() != s.seed) {
        s.isRunning = false;
        return tell("The room changed. Install stopped.");
    }
    if (s.isFetching)
        watchDownload();
    else if (s.isEnding && NeededTracks_AreChecked())
        summarize();
}
}  // namespace

extern const ApFeature ApNeededDownloads{.frame = frame};

const std::vector<NeededTrackRow>& SeedTracks_Rows() {
    const u32 catalogue = InstallPump_Tracks().generation;  // a new catalogue can bring new permissions of authors
    const std::tuple now(SeedNeeds_Binding(), NeededTracks_Generation(), NeededTracks_CountChecks(), TrackRegistry_Generation(), catalogue,
                         TrackRegistry_GetStatus().state, Consent_GetState().state);
    if (s_known.validFor == now) return s_known.rows;
    s_known = {{}, now};
    const std::vector<NeededTrack>& tracks = NeededTracks_Get();
    // The index in the list is also the index of the package, and `plan` relies on rows being in
    // this order, with the venue last.
    for (std::size_t i = 0; i < tracks.size(); ++i) s_known.rows.push_back(rowOf(i32(i), tracks[i]));
    if (SeedTrack_IsVenueNeeded()) s_known.rows.push_back(rowOfVenue());
    return s_known.rows;
}

i32 SeedTracks_CountReady() {
    return i32(std::ranges::count_if(SeedTracks_Rows(), [](const NeededTrackRow& row) { return row.check.isReady(); }));
}

// `packages` grows in step with `missing`, so that a position in the result leads back to the
// package.
static MissingTracks explain(const std::vector<NeededTrackRow>& rows, std::vector<i32>& packages) {
    std::vector<MissingTrack> missing;
    for (const NeededTrackRow& row : rows) {
        if (!row.check.isMissing() || row.package < 0) continue;
        // If the main files are there, the missing ones must be those of the Relic Race, so their
        // pins are taken. If both are missing, the main files stand for the track.
        const PinnedFiles& files = NeededTrack_Pins(trackAt(row.package), row.check.hasMainFiles);
        const ConsentDecision consent = row.source == TrackSource::Download ? ConsentDecision::Allowed : ConsentDecision::Refused;
        missing.push_back({row.title, row.key, u32(files.levBytes), u32(files.vrmBytes), row.source != TrackSource::ByHand, consent});
        packages.push_back(row.package);
    }
    return TrackDownload_ExplainRefusal(missing);
}

static SeedDownloadPlan plan(std::vector<Wanted>& queue) {
    const std::vector<NeededTrackRow>& rows = SeedTracks_Rows();
    if (std::ranges::all_of(rows, [](const NeededTrackRow& row) { return row.check.isReady(); }))
        return {SeedDownloadPlan::AllReady, 0, 0, "Every track this seed needs is ready."};
    // The download is asked as well, because one can still be working after a change of room has
    // ended its install.
    if (s.isRunning || TrackDownload_GetStatus().state == DownloadState::Working)
        return {SeedDownloadPlan::Busy, 0, 0, "A download is already running. Wait for it to finish."};
    std::vector<i32> packages;
    const MissingTracks missing = explain(rows, packages);
    const bool hasAny =
        std::ranges::any_of(rows, [](const NeededTrackRow& row) { return row.source == TrackSource::Download || row.source == TrackSource::AuthorRefuses; });
    // Without a downloadable track, the plan is `Refused` if at least one track could be located
    // at the service, and `None` otherwise.
    SeedDownloadPlan result = {missing.downloadable.empty() ? hasAny ? SeedDownloadPlan::Refused : SeedDownloadPlan::None : SeedDownloadPlan::Downloadable,
                               i32(missing.downloadable.size()), 0, missing.refusal};
    for (const std::size_t place : missing.downloadable) {
        const NeededTrackRow& row = rows[std::size_t(packages[place])];
        queue.push_back({row.package, !row.check.hasMainFiles, !row.check.hasRelicFiles});
        result.bytes += row.bytes;
    }
    return result;
}

SeedDownloadPlan SeedTracks_Plan() {
    std::vector<Wanted> queue;
    return plan(queue);
}

bool SeedTracks_StartInstall() {
    std::vector<Wanted> queue;
    const SeedDownloadPlan planned = plan(queue);
    // `isRunning` needs its own test: near the end of an install all rows can be ready, and `plan`
    // then reports that instead of `Busy`. Returning here leaves the running install and its text
    // untouched.
    if (s.isRunning || planned.kind == SeedDownloadPlan::Busy) return false;
    s = {};
    s.text = planned.text;
    // The reason is already in `s.text` by now, so the player can read why nothing started.
    if (queue.empty()) return false;
    s.queue = std::move(queue);
    s.seed = SeedNeeds_Binding();
    // Starts with the Relic Race files if the main files are already there.
    s.forRelicRace = !s.queue[0].lacksMain;
    tell("installing " + std::to_string(s.queue.size()) + " track(s) from Project Dedav");
    s.isRunning = fetchNext();
    if (!s.isRunning) tell(title() + ": could not start the download. Nothing was installed.");
    return s.isRunning;
}
bool SeedTracks_IsInstalling() { return s.isRunning; }
const std::string& SeedTracks_InstallText() { return s.text; }

// Rounds up, so a size is never shown as 0: even 0 bytes give "1 KB". For 1500000 bytes, `tenths`
// is 16048575 / 1048576 = 15, which gives "1.5 MB".
std::string DownloadSize_Text(u64 bytes) {
    constexpr u64 KiB = 1024, MiB = KiB * KiB;
    if (bytes < MiB) return std::to_string(std::max<u64>((bytes + KiB - 1) / KiB, 1)) + " KB";
    const u64 tenths = (bytes * 10 + MiB - 1) / MiB;
    return std::to_string(tenths / 10) + "." + std::to_string(tenths % 10) + " MB";
}
