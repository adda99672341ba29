/*
 * Holds the registry in use, renews it in a background job and answers questions about tracks. The
 * job first offers the copy from the cache file, then downloads the present list and puts it in
 * its place. Each query takes its own shared pointer, so a list that is replaced meanwhile lives
 * until the query ends. Translating keys and finding titles use `aliases`, which can be an older
 * list than the current one.
 */
#include "tracks/registry/track_registry.h"

#include "core/files.h"
#include "core/log.h"
#include "core/publisher_settings.h"
#include "core/refusal.h"
#include "core/text.h"
#include "psx/disc/assets.h"
#include "tracks/service/service_http.h"
#include "tracks/store/known_tracks.h"

#include <algorithm>
#include <cstdio>

namespace {
// `lock` guards `aliases` only. `generation` counts the installed lists, so that others can tell
// when their remembered answers are out of date.
struct Registry {
    PublishedList<TrackRegistry> published;
    std::atomic<u32> generation = 0;
    std::mutex lock;
    std::shared_ptr<const TrackRegistry> aliases;  // the last registry with valid key maps, for `TrackRegistry_CanonicalKey` and `TrackRegistry_TitleForTrack`
};
}  // namespace

static Registry& registry() {
    static Registry* const instance = new Registry;  // never destroyed: jobs may still use the registry while the program ends
    return *instance;
}

std::shared_ptr<const TrackRegistry> TrackRegistry_Current() { return registry().published.list(); }
ListStatus TrackRegistry_GetStatus() { return registry().published.status(); }
u32 TrackRegistry_Generation() { return registry().generation; }

static std::string registryFilePath() { return std::string(Publisher::RegistryPath) + "registry.json"; }

// A list with damaged key maps is installed as well, but `aliases` then keeps the previous one.
// The number has to rise last: if it rose first, `Registry_RelicTargetsCached` could remember an
// answer from the old list under the new number and keep it.
static void install(const std::shared_ptr<const TrackRegistry>& list, ListSource source) {
    if (list->areKeyMapsValid) {
        const std::lock_guard held(registry().lock);
        registry().aliases = list;
    }
    registry().published.install(list, source);
    ++registry().generation;
}

// A missing or damaged cache counts as none, because the download can replace it. `cached` is
// emptied so that refused bytes aren't passed on to `ListCache_Save`.
static std::shared_ptr<const TrackRegistry> readCache(std::vector<u8>& cached) {
    try {
        return TrackRegistry_Parse(cached);
    } catch (const std::exception&) {
        cached.clear();
        return nullptr;
    }
}

static void checkRegistry(const std::string& cachePath) {
    std::vector<u8> cached = ListCache_Read(cachePath, MostRegistryBytes);
    const auto known = readCache(cached);
    // During a later check the list in use may come from a download, which an older cached copy
    // must not replace.
    if (known && !TrackRegistry_Current()) install(known, ListSource::Cached);

    const std::vector<u8> fetched = TrackService_HttpGet(Publisher::RawFileHost, registryFilePath(), MostRegistryBytes);
    // If the text is refused, the exception leaves before anything is installed or saved, so the
    // list in use and the cache file stay as they are.
    const auto list = TrackRegistry_Parse(fetched);
    install(list, ListSource::Fetched);
    // A new list without valid key maps is used but doesn't overwrite a cached one that has them.
    // Otherwise the next start would have no list to translate former keys with.
    const bool isWorse = known && known->areKeyMapsValid && !list->areKeyMapsValid;
    if (!isWorse && !ListCache_Save(cachePath, fetched, cached)) ApLog_Print("[CustomTracks] Could not save the track registry cache.\n");
}

bool TrackRegistry_StartCheck(const std::string& cachePath) {
    // The path is copied into the job, which may run after the caller's string is gone. The job's
    // result is an empty text on success, else the failure in words.
    const auto check = [cachePath]() -> std::string {
        const auto tell = [](const char* failure, const char* before) {
            ApLog_Print("[CustomTracks] Track registry refresh failed: %s\n", failure);
            return before + std::string(failure);
        };
        try {
            checkRegistry(cachePath);
            return "";
        } catch (const Refusal& refusal) { return tell(refusal.what(), ""); } catch (const std::exception& failure) {
            return tell(failure.what(), "Track registry: ");
        }
    };
    return registry().published.start(check, "Could not start the registry check: no thread");
}

std::string TrackRegistry_CachePath(const std::string& folder) { return Path_Join(folder, "track-registry-cache.json"); }

// Does nothing once a check has been started, so it can be called repeatedly.
void TrackRegistry_StartInFolder(const std::string& folder) {
    if (!folder.empty() && TrackRegistry_GetStatus().state == ListState::NotStarted) TrackRegistry_StartCheck(TrackRegistry_CachePath(folder));
}

// Also waits for a check that someone else has started. After `most` the caller goes on, possibly
// without a list.
void TrackRegistry_CheckAndWait(const std::string& cachePath, std::chrono::milliseconds most) {
    if (TrackRegistry_GetStatus().state == ListState::NotStarted) TrackRegistry_StartCheck(cachePath);
    registry().published.waitForEnd(most);
}

void TrackRegistry_Refresh(bool isForced) {
    static SeedListCheck check({"track registry", "track registry", "unavailable, no cached copy"});
    check.run(isForced, TrackRegistry_GetStatus(), std::string(Publisher::RawFileHost) + registryFilePath(),
              [] { return TrackRegistry_StartCheck(TrackRegistry_CachePath(Assets_GetDir())); });
}

// `aliases` must go too, or former keys would still be translated with the forgotten list.
void TrackRegistry_Forget() {
    registry().published.forget();
    const std::lock_guard held(registry().lock);
    registry().aliases = nullptr;
}

// The lock is held only while the pointer is copied. Views into the list's maps are valid as long
// as the caller keeps that pointer.
static std::shared_ptr<const TrackRegistry> aliasSource() {
    const std::lock_guard held(registry().lock);
    return registry().aliases;
}

// The registry's alias goes before the built-in one. The result is a string of its own, as the
// view may point into `list`, which is released on return.
std::string TrackRegistry_CanonicalKey(std::string_view key) {
    const auto list = aliasSource();
    const std::string_view today = list ? KeyMap_Find(list->keyOfAlias, key) : std::string_view();
    return std::string(today.empty() ? KnownTracks_CanonicalKey(key) : today);
}

// Empty for an unknown number and also for one that several tracks claim.
std::string TrackRegistry_KeyForDedavTrack(i32 serviceTrackId) {
    const auto list = TrackRegistry_Current();
    if (!list || serviceTrackId < 1) return "";
    const auto found = list->keyOfServiceTrack.find(serviceTrackId);
    return found == list->keyOfServiceTrack.end() ? "" : found->second;
}

// `key` is input and output. The level's digest decides first, then the road's, then `key` as a
// former key; if none is known, `key` stays and its own title is looked up. The digests must be in
// lower case. False doesn't mean that `key` is unchanged: a track listed without a title replaces
// it too.
bool TrackRegistry_TitleForTrack(std::string_view levSha256, std::string_view roadDigest, std::string& key, std::string& title) {
    const auto list = aliasSource();
    if (!list) return false;
    for (const std::string_view known :
         {KeyMap_Find(list->keyOfLevel, levSha256), KeyMap_Find(list->keyOfRoad, roadDigest), KeyMap_Find(list->keyOfAlias, key)}) {
        if (known.empty()) continue;
        key = known;
        break;
    }
    title = KeyMap_Find(list->titles, key);
    return !title.empty();
}

std::vector<std::string> TrackRegistry_CreditNames(std::string_view key) {
    const auto list = TrackRegistry_Current();
    if (!list || key.empty()) return {};
    // Credits are stored under present keys, so a former key has to be translated first.
    const auto credits = list->credits.find(TrackRegistry_CanonicalKey(key));
    std::vector<std::string> names;
    if (credits != list->credits.end())
        for (const RegistryCredit& credit : credits->second) names.push_back(credit.name);
    return names;
}

// A size of 0 in the question fits any size. `provenance` is written only if the result is Found.
Provenance TrackRegistry_FindDedavProvenance(std::string_view levSha256, u32 levBytes, std::string_view vrmSha256, u32 vrmBytes, DedavProvenance& provenance) {
    const auto list = TrackRegistry_Current();
    if (!list) return Provenance::NoRegistry;
    const std::string lev = Str_Lower(levSha256), vrm = Str_Lower(vrmSha256);
    const auto fits = [](u32 wanted, u32 bytes) { return !wanted || wanted == bytes; };
    Provenance result = Provenance::NotListed;
    for (const RegistryRevision& row : list->revisions) {
        if (row.files.levSha256 != lev || row.files.vrmSha256 != vrm) continue;
        if (!fits(levBytes, row.files.levBytes) || !fits(vrmBytes, row.files.vrmBytes)) {
            // The closest miss is reported: NotAtTheService outranks OtherSizes, which outranks
            // NotListed, in whatever order the rows come. A row that fits and has all its service
            // numbers ends the search at once.
            if (result == Provenance::NotListed) result = Provenance::OtherSizes;
        } else if (row.isAtService()) {
            provenance = {row.trackId, row.levMediaId, row.vrmMediaId, row.key, row.revision};
            return Provenance::Found;
        } else
            result = Provenance::NotAtTheService;
    }
    return result;
}

std::vector<RevisionSummary> TrackRegistry_ListRevisions() {
    const auto list = TrackRegistry_Current();
    std::vector<RevisionSummary> rows;
    if (list)
        for (const RegistryRevision& row : list->revisions) rows.push_back({row.files, row.isAtService()});
    return rows;
}

// Finds the one row with laps that matches. Two matches give null, because their laps or times may
// differ and nothing tells which are right. The result points into `list`, so the caller must hold
// the list while using it.
template <class Matches> static const RegistryRevision* onlyReviewed(const TrackRegistry* list, const Matches& matches) {
    const RegistryRevision* found = nullptr;
    if (!list) return nullptr;
    for (const RegistryRevision& row : list->revisions) {
        if (!row.race.laps || !matches(row)) continue;
        if (found) return nullptr;
        found = &row;
    }
    return found;
}

// The sizes in `files` must be equal to the row's, while an empty digest there fits any. On
// success `files` is completed with the row's digests; otherwise it stays untouched.
std::optional<TrackRaceData> TrackRegistry_FindRelicByDedav(const DedavProvenance& ids, TrackFilePair& files) {
    if (ids.trackId < 1 || ids.levMediaId < 1 || ids.vrmMediaId < 1) return std::nullopt;
    const auto fits = [](const std::string& wanted, const std::string& sha256) { return wanted.empty() || Str_Lower(wanted) == sha256; };
    const auto list = TrackRegistry_Current();
    const RegistryRevision* row = onlyReviewed(list.get(), [&](const RegistryRevision& one) {
        // Rows that belong to a disc patch are left out; `TrackRegistry_FindRelicByPatch` finds
        // those.
        return one.patchSha256.empty() && one.trackId == ids.trackId && one.levMediaId == ids.levMediaId && one.vrmMediaId == ids.vrmMediaId &&
               one.files.levBytes == files.levBytes && one.files.vrmBytes == files.vrmBytes && fits(files.levSha256, one.files.levSha256) &&
               fits(files.vrmSha256, one.files.vrmSha256);
    });
    if (!row) return std::nullopt;
    files = row->files;
    return row->race;
}

std::optional<TrackRaceData> TrackRegistry_FindRelicByPatch(std::string_view patchSha256, i32 archiveIndex, const TrackFilePair& files) {
    // An index of -1 means unknown in the rows, so searching for it would match rows whose place
    // in the archive nobody knows.
    if (patchSha256.empty() || archiveIndex < 0) return std::nullopt;
    // Here both digests and both sizes must agree; an empty digest fits nothing.
    const TrackFilePair wanted = {Str_Lower(files.levSha256), Str_Lower(files.vrmSha256), files.levBytes, files.vrmBytes};
    const auto list = TrackRegistry_Current();
    const RegistryRevision* row = onlyReviewed(list.get(), [&, patch = Str_Lower(patchSha256)](const RegistryRevision& one) {
        return one.patchSha256 == patch && one.archiveIndex == archiveIndex && one.files == wanted;
    });
    return row ? std::optional(row->race) : std::nullopt;
}

std::vector<PinnedTrackRevision> TrackRegistry_CopyPinnedRevisions() {
    const auto list = TrackRegistry_Current();
    std::vector<PinnedTrackRevision> pinned = list ? list->pinned : std::vector<PinnedTrackRevision>();
    for (PinnedTrackRevision& row : pinned) {
        const auto isSame = [&](const PinnedTrackRevision& known) {
            // Built-in laps were reviewed for exact files and times. If the registry has changed
            // one target, say gold from 4000 to 3900, nothing matches and the laps stay 0. The
            // names of the revisions aren't compared.
            return known.reviewedLaps && known.key == row.key && known.race == row.race && known.relic == row.relic && known.targets == row.targets;
        };
        const auto known = std::ranges::find_if(g_knownTracks.pinned, isSame);
        if (!row.reviewedLaps && known != g_knownTracks.pinned.end()) row.reviewedLaps = known->reviewedLaps;
    }
    // The registry's pairs come first, so a search from the front meets them before the built-in
    // ones. A pair in both lists appears twice.
    pinned.insert(pinned.end(), g_knownTracks.pinned.begin(), g_knownTracks.pinned.end());
    return pinned;
}
