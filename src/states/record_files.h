// Files with the best times and ghosts of time trials: for the fast class and for custom tracks.
#pragma once
#include "core/digest.h"
#include "game/engine/cards/progress.h"

#include <optional>
#include <string>
#include <vector>

struct RecordKey {
    // For custom tracks: uuid of the package and SHA-256 of its files for level and textures, so that a changed track has separate records.
    std::string uuid, lev, vrm;
    u32 laps = 0;       // 1-7
    i32 track = -1;     // level number, 0-17; -1: a custom track
    u32 fastClass = 0;  // 1: the fast class (200 cc)
};

bool TrackKey_IsValid(const RecordKey& key);
std::string RecordKey_Format(const RecordKey& key);  // file name without its extension; empty: invalid key

struct TimesEntry {
    u32 time;  // in 960ths of a second
    u32 character;
    std::string name;
};
using TimesList = std::array<TimesEntry, 6>;  // the best lap, then the five best races

std::string BestTimes_FormatFile(const RecordKey& key, const TimesList& times);
std::optional<TimesList> BestTimes_Parse(const RecordKey& key, std::string_view text);  // empty: an invalid file, or one with another key
std::optional<TimesList> BestTimes_ReadFile(const std::string& folder, const RecordKey& key);
bool BestTimes_WriteFile(const std::string& folder, const RecordKey& key, const TimesList& times);

// returns the file's contents; empty: the key or the tape's length is invalid
std::vector<u8> Ghost_Build(const RecordKey& key, Bytes tape);
// returns a part of `file`, not a copy; empty: the file is damaged or has another key
std::optional<Bytes> Ghost_Check(const RecordKey& key, Bytes file);
std::vector<u8> Ghost_ReadFile(const std::string& folder, const RecordKey& key);  // returns the tape; empty: no valid file
bool Ghost_WriteFile(const std::string& folder, const RecordKey& key, Bytes tape);
std::size_t Ghost_MaxFileSize();
