// The published registry of the community's tracks.
#pragma once
#include "core/digest.h"
#include "tracks/race_data.h"
#include <map>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

inline constexpr std::size_t MostRegistryBytes = 4 << 20;

struct TrackFilePair {  // digests and sizes of a track's two files: level and textures
    std::string levSha256, vrmSha256;
    u32 levBytes = 0, vrmBytes = 0;

    bool operator==(const TrackFilePair&) const = default;
};

struct RegistryRevision {
    TrackFilePair files;
    std::string key, revision;
    i32 trackId = 0, levMediaId = 0, vrmMediaId = 0;  // numbers at the track service; 0: unknown
    std::string patchSha256;                          // digest of the disc patch that contains this revision; empty: none is known
    i32 archiveIndex = -1;                            // index of the level's file in the patched disc's archive; -1: unknown
    TrackRaceData race;                               // reviewed laps and times of the relic race; not used if `laps` is 0

    bool isAtService() const { return trackId && levMediaId && vrmMediaId; }
};

struct RegistryCredit {
    std::string name, role;
};

struct PinnedTrackRevision {  // for a track whose relic race uses another revision than its other races
    std::string key, raceRevision, relicRevision;
    TrackFilePair race, relic;
    TrackRaceData targets;  // without laps
    bool isFromRegistry = false;
    i32 reviewedLaps = 0;
};

using KeyMap = std::map<std::string, std::string, std::less<>>;
struct TrackRegistry {
    std::vector<RegistryRevision> revisions;
    std::map<i32, std::string> keyOfServiceTrack;  // empty key: several tracks claim this number
    std::map<std::string, std::vector<RegistryCredit>, std::less<>> credits;
    KeyMap titles;                 // track key -> title
    KeyMap keyOfLevel, keyOfRoad;  // track key by the level file's digest, and by `Lev_RoadDigest`; empty key: several tracks claim the digest
    KeyMap keyOfAlias;             // former track key -> present key
    std::vector<PinnedTrackRevision> pinned;
    bool areKeyMapsValid = false;
};

std::string_view KeyMap_Find(const KeyMap& map, std::string_view from);  // empty: not in the map, or claimed by several tracks
std::shared_ptr<const TrackRegistry> TrackRegistry_Parse(Bytes text);    // throws if the text can't be used
