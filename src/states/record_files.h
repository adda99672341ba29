// Best times and ghosts of the fast class and of custom tracks: a text file and a binary file for each track, laps and class.
#pragma once
#include "core/digest.h"
#include "game/engine/cards/progress.h"

#include <optional>
#include <string>
#include <vector>

struct RecordKey {
    std::string uuid, lev, vrm;  // of a custom track's package, and the SHA-256 of its two files: a changed track has its own records
    u32 laps = 0;                // 1-7
    i32 track = -1;              // 0-17, -1 a custom track
    u32 fastClass = 0;           // 0 or 1
};

bool TrackKey_IsValid(const RecordKey& key);
std::string RecordKey_Format(const RecordKey& key);  // name of the files without their endings; empty for a key that is not valid

// ---- best times

struct TimesEntry {
    u32 time;  // ticks
    u32 character;
    std::string name;
};
using TimesList = std::array<TimesEntry, 6>;  // the best lap, then the five best races

std::string BestTimes_FormatFile(const RecordKey& key, const TimesList& times);
std::optional<TimesList> BestTimes_Parse(const RecordKey& key, std::string_view text);  // the whole file or nothing
std::optional<TimesList> BestTimes_ReadFile(const std::string& folder, const RecordKey& key);
bool BestTimes_WriteFile(const std::string& folder, const RecordKey& key, const TimesList& times);

// ---- ghosts

std::vector<u8> Ghost_Build(const RecordKey& key, Bytes tape);                    // the file; empty for a key or length that is not valid
std::optional<Bytes> Ghost_Check(const RecordKey& key, Bytes file);               // the tape in it, if it is this track's and undamaged
std::vector<u8> Ghost_ReadFile(const std::string& folder, const RecordKey& key);  // the tape
bool Ghost_WriteFile(const std::string& folder, const RecordKey& key, Bytes tape);
std::size_t Ghost_MaxFileSize();
