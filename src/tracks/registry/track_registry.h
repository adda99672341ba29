// The registry of the community's tracks: which track a level is, where its files can be downloaded, and how the track is raced. The registry is fetched in the
// background. Some facts are also built in (tracks/store/known_tracks.h). For any thread, except where noted.
#pragma once
#include "tracks/registry/published_list.h"
#include "tracks/registry/registry_file.h"
#include <optional>

// ---- the list itself
ListStatus TrackRegistry_GetStatus();
u32 TrackRegistry_Generation();  // grows with each registry that comes into use, whether fetched or read from the saved copy
std::string TrackRegistry_CachePath(const std::string& folder);
// Fetches the registry in the background. False: it is already being fetched, or no thread could be started. An empty path: no copy is saved.
bool TrackRegistry_StartCheck(const std::string& cachePath);
void TrackRegistry_StartInFolder(const std::string& folder);  // fetches the registry, unless that was already tried
// Only for jobs: fetches the registry unless that was already tried, and waits up to `most` until no fetch runs.
void TrackRegistry_CheckAndWait(const std::string& cachePath, std::chrono::milliseconds most = std::chrono::minutes(5));
// Fetches the registry if a track of the seed is missing and the registry wasn't fetched yet. Call regularly on the game's thread while a seed is played.
// isForced: fetches the registry again, but only if a track is missing.
void TrackRegistry_Refresh(bool isForced);

// ---- which track a level is
std::string TrackRegistry_CanonicalKey(std::string_view key);    // today's key of a renamed track; other keys stay as they are
std::string TrackRegistry_KeyForDedavTrack(i32 serviceTrackId);  // empty: unknown, or several tracks claim the number
// Finds a track by its level file's digest, by the shape of its road (`Lev_RoadDigest`) or else by `key`, and sets `key` to the track's present key. False: no
// title was found, for example because no registry is loaded; `key` may have changed all the same.
bool TrackRegistry_TitleForTrack(std::string_view levSha256, std::string_view roadDigest, std::string& key, std::string& title);
std::vector<std::string> TrackRegistry_CreditNames(std::string_view key);

// ---- where a track's files are
// where the track service has a track: numbers of the track and its two files there, with the registry's names for the track and this revision
struct DedavProvenance {
    i32 trackId = 0, levMediaId = 0, vrmMediaId = 0;
    std::string key, revision;
};
enum class Provenance { NoRegistry, Found, NotAtTheService, NotListed, OtherSizes };
// Looks up in the registry where the track service has the two files of a track, and fills `provenance` if the result is Found. A size of 0 is not compared.
Provenance TrackRegistry_FindDedavProvenance(std::string_view levSha256, u32 levBytes, std::string_view vrmSha256, u32 vrmBytes, DedavProvenance& provenance);

struct RevisionSummary {
    TrackFilePair files;
    bool isAtService;
};
std::vector<RevisionSummary> TrackRegistry_ListRevisions();

// ---- how a track is raced
// Both functions return none unless exactly one reviewed revision fits. `TrackRegistry_FindRelicByDedav` doesn't compare empty digests, and
// fills them from the registry.
std::optional<TrackRaceData> TrackRegistry_FindRelicByDedav(const DedavProvenance& ids, TrackFilePair& files);
std::optional<TrackRaceData> TrackRegistry_FindRelicByPatch(std::string_view patchSha256, i32 archiveIndex, const TrackFilePair& files);
// Tracks whose relic race uses another revision than their other races: first those of the registry, then those built in.
std::vector<PinnedTrackRevision> TrackRegistry_CopyPinnedRevisions();

std::shared_ptr<const TrackRegistry> TrackRegistry_Current();  // null until a registry has been read
void TrackRegistry_Forget();                                   // for tests only
