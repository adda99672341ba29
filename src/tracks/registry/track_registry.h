// The registry of tracks that people have reviewed: which track a level is, where its files are to be had, and how it is raced. Fetched in the
// background; what is built in (tracks/store/known_tracks.h) answers as long as there is none. On any thread.
#pragma once
#include "tracks/registry/published_list.h"
#include "tracks/registry/registry_file.h"
#include <optional>

// ---- the list itself
ListStatus TrackRegistry_GetStatus();
u32 TrackRegistry_Generation();  // counts the lists that have come
std::string TrackRegistry_CachePath(const std::string& folder);
bool TrackRegistry_StartCheck(const std::string& cachePath);  // false while one runs; no path: nothing is kept
void TrackRegistry_StartInFolder(const std::string& folder);  // unless there was one already
// Only for jobs: starts the first check, and waits for one that runs, but not longer than `most`.
void TrackRegistry_CheckAndWait(const std::string& cachePath, std::chrono::milliseconds most = std::chrono::minutes(5));
void TrackRegistry_Refresh(bool isForced);  // every frame while a seed is played

// ---- which track it is
std::string TrackRegistry_CanonicalKey(std::string_view key);    // today's key of a track that was renamed
std::string TrackRegistry_KeyForDedavTrack(i32 serviceTrackId);  // empty: not listed
// True when the registry has a title. The key becomes the registry's own for the level's digests, or for the key given.
bool TrackRegistry_TitleForTrack(std::string_view levSha256, std::string_view roadDigest, std::string& key, std::string& title);
std::vector<std::string> TrackRegistry_CreditNames(std::string_view key);

// ---- where its files are
struct DedavProvenance {  // where the track service has a track
    i32 trackId = 0, levMediaId = 0, vrmMediaId = 0;
    std::string key, revision;
};
enum class Provenance { NoRegistry, Found, NotAtTheService, NotListed, OtherSizes };
// A size of 0 is not compared.
Provenance TrackRegistry_FindDedavProvenance(std::string_view levSha256, u32 levBytes, std::string_view vrmSha256, u32 vrmBytes, DedavProvenance& provenance);

struct RevisionSummary {
    TrackFilePair files;
    bool isAtService;
};
std::vector<RevisionSummary> TrackRegistry_ListRevisions();

// ---- how it is raced
// Empty digests match any; the files come back with those of the registry.
std::optional<TrackRaceData> TrackRegistry_FindRelicByDedav(const DedavProvenance& ids, TrackFilePair& files);
std::optional<TrackRaceData> TrackRegistry_FindRelicByPatch(std::string_view patchSha256, i32 archiveIndex, const TrackFilePair& files);
std::vector<PinnedTrackRevision> TrackRegistry_CopyPinnedRevisions();  // the registry's, then those built in

std::shared_ptr<const TrackRegistry> TrackRegistry_Current();  // null: none was ever read
void TrackRegistry_Forget();                                   // tests only
