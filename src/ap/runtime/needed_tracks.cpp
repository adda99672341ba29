/*
 * Finds out whether the tracks of the seed are installed with exactly the pinned files, and makes
 * the ready ones available to the generator of solo seeds. `frame` drives the cycle: a new seed
 * resets the lists, a change in the package store or a call of `NeededTracks_Check` requests a
 * check, a background job reads the files, and `take` brings the results back. The job works on
 * copies and takes the cache of earlier results with it, so the threads share no data of `s`.
 * Results count as final once the job has ended, no request is left and no ready track still waits
 * for publication.
 */
#include "ap/runtime/needed_tracks.h"

#include "ap/contract/admission.h"
#include "ap/contract/content_plan.h"
#include "ap/contract/seed.h"
#include "ap/contract/seed_progress.h"
#include "ap/runtime/features.h"
#include "ap/runtime/track_claims.h"
#include "core/files.h"
#include "core/job.h"
#include "core/log.h"
#include "psx/disc/assets.h"
#include "tracks/asks.h"
#include "tracks/registry/consent.h"
#include "tracks/registry/seed_needs.h"
#include "tracks/registry/track_registry.h"
#include "tracks/runtime/custom_tracks_config.h"
#include "tracks/runtime/level_pair.h"
#include "tracks/store/known_tracks.h"
#include "tracks/store/package_store.h"
#include "tracks/store/room_pins.h"
#include "tracks/store/seed_package.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>

namespace {
constexpr std::size_t LongestTrackPath = 511;

// ---- work for the background thread

struct CheckedPair {
    ManagerPackageState found;
    LevelReport report;
    std::string failure;
    i64 times[2] = {};  // modification times before reading; other times cause a new check

    // Only a successful search is reused. If files were not found, the next check searches again.
    bool isTrue() const { return found.state == ManagerState::Ready && timeOf(found.levPath) == times[0] && timeOf(found.vrmPath) == times[1]; }
    void read() {
        // Taken before reading on purpose: if a file changes while it is read, its time no longer
        // matches and the next check reads it again.
        times[0] = timeOf(found.levPath);
        times[1] = timeOf(found.vrmPath);
        LevelFiles_VerifyReport(found.levPath, found.vrmPath, report, &failure);
    }

private:
    // Gives -1 for anything but a regular file, so a deleted file no longer matches the time noted
    // when it was read.
    static i64 timeOf(const std::string& path) {
        const PlatStat file = Plat_Stat(path);
        return file.kind == PlatKind::File ? file.modifiedNs : -1;
    }
};
using CheckedPairs = std::map<std::pair<std::string, std::string>, CheckedPair>;  // by the SHA-256 of the level file and the texture file

// Tracks with the same pins share one entry, so their files are read once. The returned reference
// stays valid while other pairs are added, because a map doesn't move its elements.
const CheckedPair& checkPair(CheckedPairs& known, const std::string& assets, const PlanPackage& track, bool forRelicRace) {
    const PinnedFiles& pins = NeededTrack_Pins(track, forRelicRace);
    CheckedPair& pair = known[{pins.levSha256, pins.vrmSha256}];
    if (pair.isTrue()) return pair;
    // Clears the old report first, so that a failed search can't leave the result of earlier files
    // behind.
    pair = CheckedPair();
    if (NeededTrack_FindFiles(assets, track, forRelicRace, pair.found) == ManagerState::Ready) pair.read();
    return pair;
}

// An empty result means usable. If the hashes differ from the pins, the text is never empty, so
// such files can't pass for lack of an error message.
std::string whyUnusable(const CheckedPair& pair, const PinnedFiles& pins) {
    const LevelReport& report = pair.report;
    if (report.levSha256 == pins.levSha256 && report.vrmSha256 == pins.vrmSha256) return pair.failure;
    return pair.failure.empty() ? "the files changed while reading" : pair.failure;
}

NeededTrack checkMain(CheckedPairs& known, const std::string& assets, const PlanPackage& track) {
    const CheckedPair& pair = checkPair(known, assets, track, false);
    if (pair.found.state != ManagerState::Ready) return {pair.found.state, pair.found.message, false};
    // The longer of the two paths decides: 511 characters still pass, 512 don't.
    if (std::max(pair.found.levPath.size(), pair.found.vrmPath.size()) > LongestTrackPath)
        return {ManagerState::PathTooLong, "The track path is too long. Shorten the install path, then Rescan."};
    if (const std::string why = whyUnusable(pair, track.files); !why.empty())
        return {ManagerState::Unsupported, track.displayName + " " + track.revision + " failed the file check: " + why};
    // The claims are compared with the report last, since they need one that belongs to the pinned
    // files.
    const ClaimRefusal refusal = TrackClaims_Check(track, pair.report);
    if (!refusal.message.empty()) return {refusal.state, refusal.message};
    return {ManagerState::Ready, pair.found.message, true, true, LevelReport_HasEnoughFruit(pair.report)};
}

// An empty message means that the files are accepted. It is only asked about a track whose main
// files are ready.
ClaimRefusal checkRelicFiles(const CheckedPair& pair, const PlanPackage& track) {
    const std::string name = track.displayName + " " + track.revision;
    if (pair.found.state != ManagerState::Ready)
        return {pair.found.state, name + ": the Relic Race files (" + track.relicRevision + ") are not installed or do not match the seed"};
    if (const std::string why = whyUnusable(pair, track.relicFiles); !why.empty())
        return {ManagerState::Unsupported, name + " Relic Race files failed the file check: " + why};
    return TrackClaims_CheckRelicFiles(track, pair.report);
}

NeededTrack checkTrack(CheckedPairs& known, const std::string& assets, const PlanPackage& track) {
    NeededTrack result = checkMain(known, assets, track);
    if (!track.hasRelicFiles) return result;
    const CheckedPair& pair = checkPair(known, assets, track, true);
    // Noted even if the main files were refused, because the list of downloads needs to know about
    // each kind of file.
    result.hasRelicFiles = pair.found.state == ManagerState::Ready;
    // A problem with the main files keeps its own message; that of the Relic Race files would hide
    // it.
    if (!result.isReady()) return result;
    if (const ClaimRefusal refusal = checkRelicFiles(pair, track); !refusal.message.empty()) {
        result.state = refusal.state;
        result.message = refusal.message;
    }
    return result;
}

// Drops results for files that the current seed doesn't pin, so the cache doesn't grow from seed
// to seed.
void keepPairsOf(const std::vector<PlanPackage>& tracks, CheckedPairs& known) {
    std::set<CheckedPairs::key_type> wanted;
    for (const PlanPackage& track : tracks)
        for (const PinnedFiles* const files : {&track.files, &track.relicFiles}) wanted.emplace(files->levSha256, files->vrmSha256);
    std::erase_if(known, [&](const auto& pair) { return !wanted.contains(pair.first); });
}

void noteLevels(const std::string& assets, const std::vector<PlanPackage>& tracks) {
    std::vector<std::string> levels;
    for (const PlanPackage& track : tracks) {
        levels.push_back(track.files.levSha256);
        if (track.hasRelicFiles) levels.push_back(track.relicFiles.levSha256);
    }
    RoomPins_Add(assets, levels);
}

// Finds the ready tracks that needn't be made available to the generator of solo seeds, because the generator already has the same files under another ID.
std::vector<std::size_t> findOffered(const std::vector<PlanPackage>& wanted, const std::vector<NeededTrack>& tracks) {
    std::vector<std::size_t> found;
    std::set<std::string> offered = SoloPublish_OfferedTracks();
    for (std::size_t i = 0; i < tracks.size(); ++i) {
        const std::string files = wanted[i].files.levSha256 + '+' + wanted[i].files.vrmSha256;
        const std::string own = "package/" + wanted[i].contentId + '/' + wanted[i].revision + '/' + files;
        // `insert` fails if the files are already offered, be it by the generator or by an earlier
        // track of this seed, so of two equal tracks only the first is published. A track already
        // offered under its own ID and revision isn't listed here and goes through publication as
        // usual. Tracks that aren't ready don't reach `insert` and so can't claim files.
        if (tracks[i].isReady() && !offered.insert(files).second && !offered.contains(own)) found.push_back(i);
    }
    return found;
}

// ---- the seed's tracks

enum class Publication { Waiting, Done, Failed };  // whether the generator of solo seeds can use a track; Failed: tried again after the next check

// Goes into the job with the seed and the cache, and comes back with the results.
struct Check {
    u64 seed = 0;
    std::vector<NeededTrack> tracks;
    CheckedPairs pairs;
    std::vector<std::size_t> offered;  // indices of tracks that needn't be published
};
struct {
    Job<Check> job;
    std::vector<NeededTrack> tracks;
    CheckedPairs pairs;  // results of earlier checks; empty while a job uses them
    u64 seed = 0;        // `SeedNeeds_Binding` of the seed that the tracks belong to; 0: no seed
    u32 store = 0;       // `PackageStore_Generation` in the last frame; a change starts a new check of the tracks
    u32 generation = 0;  // grows when `tracks` changes
    // Counts the frames in which the seed has tracks, for the pause between two refreshes.
    u32 frames = 0;
    u32 checks = 0;  // number of calls of `NeededTracks_Check`
    // `isWanted`: a check is requested but not started yet. `isChecked`: the results are final
    // until the next request.
    bool isWanted = false, isChecked = false;
    bool isNew = false;  // true: the forced check of the authors' permissions is still due for this seed
    std::vector<Publication> publications;
} s;

void start() {
    Check check = {s.seed, {}, std::move(s.pairs), {}};
    // A map that was moved from is valid but may hold anything, so it is emptied explicitly.
    s.pairs.clear();
    // The plan and the folder are captured by value, because the game's thread can load another
    // seed while the job runs.
    const auto work = [check = std::move(check), wanted = ContentPlan_Get().packages, assets = Assets_GetDir()]() mutable {
        keepPairsOf(wanted, check.pairs);
        noteLevels(assets, wanted);
        for (const PlanPackage& track : wanted) {
            // Leaves a list that is too short, which `take` recognises by its size and discards.
            if (Job_IsStopped()) break;
            check.tracks.push_back(checkTrack(check.pairs, assets, track));
        }
        check.offered = findOffered(wanted, check.tracks);
        return std::move(check);
    };
    // If the job doesn't start, the request stands and a later frame tries again.
    s.isWanted = !s.job.start(work);
}

// Must run before `s.tracks` is replaced: it compares old with new, so that a refusal is logged
// once and not after every check.
void logRefusals(const std::vector<NeededTrack>& tracks) {
    for (std::size_t i = 0; i < tracks.size(); ++i)
        if (!tracks[i].isReady() && tracks[i] != s.tracks[i])
            ApLog_Print("[CustomTracks] content plan refused %s: %s\n", ContentPlan_Get().packages[i].contentId.c_str(), tracks[i].message.c_str());
}

void take() {
    auto result = s.job.take();
    if (!result || !result->value) return;
    Check& check = *result->value;
    // Kept even if the seed has changed meanwhile, since the entries are found by hash and not by
    // track. The next check removes those no longer needed.
    s.pairs = std::move(check.pairs);
    // Drops the results of another seed and those of a stopped job; the lists below are indexed in
    // parallel and must have equal lengths.
    if (check.seed != s.seed || check.tracks.size() != s.tracks.size()) return;
    // Adds 1 only if something differs, so readers that remember the number don't rebuild for
    // nothing.
    s.generation += s.tracks != check.tracks;
    logRefusals(check.tracks);
    s.tracks = std::move(check.tracks);
    std::ranges::replace(s.publications, Publication::Failed, Publication::Waiting);  // the disk may have been full
    for (const std::size_t track : check.offered) s.publications[track] = Publication::Done;
    ApLog_Print("[CustomTracks] the seed's tracks: %d of %zu ready\n", NeededTracks_CountReady(), s.tracks.size());
}

// Publishes at most one track in each frame, because this writes files. False: no track was left.
bool publishNext() {
    // A failed track also ends the search with true, but it is then marked `Failed`, so the next
    // frame goes on to the others. Tracks that aren't ready are passed over and don't hold up the
    // end.
    for (std::size_t i = 0; i < s.tracks.size(); ++i) {
        if (s.publications[i] != Publication::Waiting || !s.tracks[i].isReady()) continue;
        const PlanPackage& track = ContentPlan_Get().packages[i];
        const bool isDone = SoloPublish_SeedTrack(track.contentId, track.revision, ContentPlan_GetEntryDescriptor(i32(i), s.tracks[i].hasFruit));
        s.publications[i] = isDone ? Publication::Done : Publication::Failed;
        if (!isDone) ApLog_Print("[CustomTracks] %s files verified, but Play Solo descriptor publication failed.\n", track.contentId.c_str());
        return true;
    }
    return false;
}

void frame(GameState&) {
    // Without a seed the count is 0, which empties both lists and requests no check. A job still
    // running for the old seed isn't awaited; `take` sorts out its results.
    if (const u64 seed = SeedNeeds_Binding(); seed != s.seed) {
        const std::size_t count = seed ? ContentPlan_Get().packages.size() : 0;
        s.seed = seed;
        s.tracks.assign(count, {});
        s.publications.assign(count, Publication::Waiting);
        ++s.generation;
        s.isNew = s.isWanted = count > 0;
        s.isChecked = false;
    }
    take();
    // The new number is stored in every frame, so one change requests one check. If a job is
    // running, the request waits until it has ended.
    if (const u32 store = PackageStore_Generation(); std::exchange(s.store, store) != store) NeededTracks_Check();
    if (s.isWanted && s.job.isIdle()) start();
    // `publishNext` is called before the other conditions are tested, so publishing goes on while
    // a check is pending. The frame that publishes a track doesn't count as checked yet.
    s.isChecked = s.seed && !publishNext() && !s.isWanted && s.job.isIdle();
    if (s.tracks.empty()) return;
    constexpr u32 FramesBetween = 16;
    // The flag is only used up once the results are final, so the forced check of permissions
    // comes right after the first complete check of a seed.
    const bool isNew = s.isChecked && std::exchange(s.isNew, false);
    // Lets every 16th frame through, and in addition the one frame that must force the check.
    if (++s.frames % FramesBetween && !isNew) return;
    TrackRegistry_Refresh(false);
    CustomTracks_CheckSeedPermissions(isNew);
}
}  // namespace

extern const ApFeature ApNeededTracks{.frame = frame};

const std::vector<NeededTrack>& NeededTracks_Get() {
    static const std::vector<NeededTrack> none;  // after a change of rooms, `s.tracks` belongs to the old room until `frame` runs
    return s.seed == SeedNeeds_Binding() ? s.tracks : none;
}
i32 NeededTracks_CountReady() { return i32(std::ranges::count_if(s.tracks, &NeededTrack::isReady)); }
bool NeededTracks_AreChecked() { return s.isChecked; }
u32 NeededTracks_Generation() { return s.generation; }
// The index must belong to the current list, which is empty without a seed.
bool NeededTracks_IsPublished(i32 package) { return s.publications[std::size_t(package)] == Publication::Done; }
u32 NeededTracks_CountChecks() { return s.checks; }
// Only sets flags; `frame` starts the work. If a job is already running, its results are still
// taken, but they don't count as final until another check has followed. The higher count also
// makes the rows of the download list be built anew.
void NeededTracks_Check() {
    ++s.checks;
    s.isWanted = !s.tracks.empty();
    s.isChecked = false;
}

const PinnedFiles& NeededTrack_Pins(const PlanPackage& track, bool forRelicRace) { return forRelicRace ? track.relicFiles : track.files; }

// For a track "abc" the main folder is "abc"; the Relic Race files are in "abc-r2" if their
// revision is "r2", and in "abc-relic" if they have none.
std::string NeededTrack_Folder(const PlanPackage& track, bool forRelicRace) {
    return track.contentId + (!forRelicRace ? "" : track.relicRevision.empty() ? "-relic" : "-" + track.relicRevision);
}

static bool findConfigured(const SeedTrack& wanted, ManagerPackageState& found) {
    const CustomTrackConfig& config = CustomTracksConfig_Get();
    // Compares the size first, so that a file of the wrong length is never hashed. An absent or
    // wrong file leaves `found` as it was.
    const auto isPinned = [](const std::string& path, const std::string& pin, u32 size) { return Plat_Stat(path).size == size && File_HasSha256(path, pin); };
    if (config.levPath.empty() || !isPinned(config.levPath, wanted.levSha256, wanted.levBytes)) return false;
    if (config.vrmPath.empty() || !isPinned(config.vrmPath, wanted.vrmSha256, wanted.vrmBytes)) return false;
    found.state = ManagerState::Ready;
    found.message = wanted.title + " " + wanted.version + " files match the seed.";
    found.levPath = config.levPath;
    found.vrmPath = config.vrmPath;
    return true;
}

// Searches from the most specific place to the most general: the track's own folder, the installed
// packages, folders under another name, and last the files set in the configuration. Each step
// runs only if those before it haven't found the files, and `found` keeps the earlier message if a
// later one fails too.
ManagerState NeededTrack_FindFiles(const std::string& assets, const PlanPackage& track, bool forRelicRace, ManagerPackageState& found) {
    const PinnedFiles& pins = NeededTrack_Pins(track, forRelicRace);
    const SeedTrack wanted = {track.contentId,    track.displayName, forRelicRace ? track.relicRevision : track.revision,
                              pins.levSha256,     pins.vrmSha256,    u32(pins.levBytes),
                              u32(pins.vrmBytes), forRelicRace};
    if (forRelicRace && !track.relicRevision.empty())
        SeedPackage_ScanNamed(assets, track.contentId, track.relicRevision, wanted, found);
    else
        SeedPackage_CheckInstalledFiles(assets, NeededTrack_Folder(track, forRelicRace), wanted, found);
    // If the track's own folder has wrong files, the right ones may still be in an installed package.
    const bool isHidden = found.state != ManagerState::Ready && found.state != ManagerState::NotInstalled;
    if (isHidden) SeedPackage_FindInstalled(assets, wanted, found);
    // The files may lie in a folder with another name of the track.
    const std::string_view today = KnownTracks_CanonicalKey(track.contentId);
    for (const KnownText& alias : g_knownTracks.aliases) {
        if (found.state != ManagerState::NotInstalled) break;
        ManagerPackageState other;
        // With an alias from "old" to "new", where "new" is the canonical name, a track called
        // "new" is sought in "old", and one called "old" in "new".
        const std::string_view former = alias.from == track.contentId ? alias.to : alias.from;
        if (alias.to == today && !forRelicRace && SeedPackage_CheckInstalledFiles(assets, std::string(former), wanted, other) == ManagerState::Ready)
            found = other;
    }
    if (found.state != ManagerState::Ready) findConfigured(wanted, found);
    return found.state;
}

// ---- functions that the folder `tracks` calls
u64 SeedNeeds_Binding() { return ContentPlan_GetBindingGeneration(); }
// A track still in the state `Verifying` isn't reported as missing, because its check hasn't given
// a verdict yet.
bool SeedNeeds_HasMissingTrack() {
    return std::ranges::any_of(s.tracks, [](const NeededTrack& track) { return !track.isReady() && track.state != ManagerState::Verifying; });
}
