// The registry of the community's tracks, fetched in the background.
#pragma once
#include "tracks/registry/published_list.h"
#include "tracks/registry/registry_file.h"
#include <optional>

ListStatus TrackRegistry_GetStatus();
u32 TrackRegistry_Generation();  // grows with each registry that comes into use
std::string TrackRegistry_CachePath(const std::string& folder);
// False: already being fetched, or no thread could be started. Empty path: no copy is saved.
bool TrackRegistry_StartCheck(const std::string& cachePath);
void TrackRegistry_StartInFolder(const std::string& folder);  // fetches the registry, unless that was already tried
// For jobs. Starts a fetch if there was none yet, then waits up to `most` while a fetch runs.
void TrackRegistry_CheckAndWait(const std::string& cachePath, std::chrono::milliseconds most = std::chrono::minutes(5));
// Starts a fetch of the registry when the seed turns out to lack a track. Call regularly on the game's thread. isForced: even if the registry was already
// fetched.
void TrackRegistry_Refresh(bool isForced);

std::string TrackRegistry_CanonicalKey(std::string_view key);    // present key of a renamed track; other keys stay as they are
std::string TrackRegistry_KeyForDedavTrack(i32 serviceTrackId);  // empty: unknown, or several tracks claim the number
// Finds a track by its level file, its road (`Lev_RoadDigest`) or else by `key`, and sets the present key. False: no title; `key` may have changed all the
// same.
bool TrackRegistry_TitleForTrack(std::string_view levSha256, std::string_view roadDigest, std::string& key, std::string& title);
std::vector<std::string> TrackRegistry_CreditNames(std::string_view key);

// A track at the track service: numbers of the track and its two files, and the registry's names for track and revision.
struct DedavProvenance {
    i32 trackId = 0, levMediaId = 0, vrmMediaId = 0;
    std::string key, revision;
};
enum class Provenance { NoRegistry, Found, NotAtTheService, NotListed, OtherSizes };
// Fills `provenance` if the result is Found. A size of 0 is not compared.
Provenance TrackRegistry_FindDedavProvenance(std::string_view levSha256, u32 levBytes, std::string_view vrmSha256, u32 vrmBytes, DedavProvenance& provenance);

struct RevisionSummary {
    TrackFilePair files;
    bool isAtService;
};
std::vector<RevisionSummary> TrackRegistry_ListRevisions();

// None unless exactly one reviewed revision fits. `TrackRegistry_FindRelicByDedav` fills empty digests from the registry.
std::optional<TrackRaceData> TrackRegistry_FindRelicByDedav(const DedavProvenance& ids, TrackFilePair& files);
std::optional<TrackRaceData> TrackRegistry_FindRelicByPatch(std::string_view patchSha256, i32 archiveIndex, const TrackFilePair& files);
// Tracks whose relic race uses another revision than their other races: first those of the registry, then those built in.
std::vector<PinnedTrackRevision> TrackRegistry_CopyPinnedRevisions();

std::shared_ptr<const TrackRegistry> TrackRegistry_Current();  // null until a registry has been read
void TrackRegistry_Forget();                                   // for tests
