// The registry of reviewed tracks: which track a level is, where its files can be downloaded, and how the track is raced. Fetched in the background; until
// then the built-in list counts (tracks/store/known_tracks.h). For any thread.
#pragma once
#include "tracks/registry/published_list.h"
#include "tracks/registry/registry_file.h"
#include <optional>

// ---- the list itself
ListStatus TrackRegistry_GetStatus();
u32 TrackRegistry_Generation();  // number of lists read so far, also from the cache
std::string TrackRegistry_CachePath(const std::string& folder);
bool TrackRegistry_StartCheck(const std::string& cachePath);  // false while a check runs; an empty path: no copy is kept
void TrackRegistry_StartInFolder(const std::string& folder);  // only the first call starts a check
// Only for jobs: starts the first check if there was none, and waits up to `most` for its end.
void TrackRegistry_CheckAndWait(const std::string& cachePath, std::chrono::milliseconds most = std::chrono::minutes(5));
void TrackRegistry_Refresh(bool isForced);  // call every frame while a seed is played

// ---- which track a level is
std::string TrackRegistry_CanonicalKey(std::string_view key);    // today's key of a track that was renamed
std::string TrackRegistry_KeyForDedavTrack(i32 serviceTrackId);  // empty: not listed
// True if the registry has a title. `key` becomes the registry's key for the level's digests, or today's form of the key given.
bool TrackRegistry_TitleForTrack(std::string_view levSha256, std::string_view roadDigest, std::string& key, std::string& title);
std::vector<std::string> TrackRegistry_CreditNames(std::string_view key);

// ---- where a track's files are
struct DedavProvenance {  // a track's numbers at the track service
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

// ---- how a track is raced
// Empty digests match all. The files get the registry's digests.
std::optional<TrackRaceData> TrackRegistry_FindRelicByDedav(const DedavProvenance& ids, TrackFilePair& files);
std::optional<TrackRaceData> TrackRegistry_FindRelicByPatch(std::string_view patchSha256, i32 archiveIndex, const TrackFilePair& files);
std::vector<PinnedTrackRevision> TrackRegistry_CopyPinnedRevisions();  // the registry's, then those built in

std::shared_ptr<const TrackRegistry> TrackRegistry_Current();  // null: no registry was ever read
void TrackRegistry_Forget();                                   // for tests only
