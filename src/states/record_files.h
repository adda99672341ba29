// Best times and ghosts of the fast class and of custom tracks: one text file and one binary file for each combination of track, laps and class.
#pragma once
#include "core/digest.h"
#include "game/engine/cards/progress.h"

#include <optional>
#include <string>
#include <vector>

struct RecordKey {
    // Only for custom tracks, otherwise empty: uuid of the package and SHA-256 of its two files, so that a changed track has separate records.
    std::string uuid, lev, vrm;
    u32 laps = 0;       // 1-7
    i32 track = -1;     // level number of one of the game's own tracks, 0-17; -1: a custom track
    u32 fastClass = 0;  // 1: the fast class (200 cc), which has its own records; 0: the usual class
};

bool TrackKey_IsValid(const RecordKey& key);
std::string RecordKey_Format(const RecordKey& key);  // file name without its extension; empty if the key is invalid

// ---- best times

struct TimesEntry {
    u32 time;  // in 960ths of a second
    u32 character;
    std::string name;
};
using TimesList = std::array<TimesEntry, 6>;  // the best lap, then the five best races

std::string BestTimes_FormatFile(const RecordKey& key, const TimesList& times);
std::optional<TimesList> BestTimes_Parse(const RecordKey& key, std::string_view text);  // empty if any part of the file is invalid, or if it has another key
std::optional<TimesList> BestTimes_ReadFile(const std::string& folder, const RecordKey& key);
bool BestTimes_WriteFile(const std::string& folder, const RecordKey& key, const TimesList& times);

// ---- ghosts

// returns the ghost's whole file, with its header; empty if the key is invalid, or if the tape is empty or too long
std::vector<u8> Ghost_Build(const RecordKey& key, Bytes tape);
// returns the tape as a part of `file`, not as a copy; empty if the file is damaged or has another key
std::optional<Bytes> Ghost_Check(const RecordKey& key, Bytes file);
std::vector<u8> Ghost_ReadFile(const std::string& folder, const RecordKey& key);  // returns the tape; empty: no valid file
bool Ghost_WriteFile(const std::string& folder, const RecordKey& key, Bytes tape);
std::size_t Ghost_MaxFileSize();
