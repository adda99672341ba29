// The folder of recorded laps. Files are never replaced: each recording gets a file of its own.
#pragma once
#include "ap/lanes/lap_file.h"
#include <optional>

const std::string& LapFolder();
inline constexpr i32 MostLapFiles = 999;  // for each level; the numbers of its files go from 1 to this

struct LapFileName {
    i32 level = 0, number = 0;
    std::string path() const;
};

i32 NavRec_CountLapFiles(i32 level);  // highest number of the level's files, not how many there are; 0: no file
LapFileResult NavRec_LoadFile(const std::string& path, LapFile& out);
std::string NavRec_StoreFile(i32 level, Bytes data);  // returns the file's path; empty if it could not be stored, which is logged

struct LapPool {
    struct Entry {
        LapFileName file;
        std::string driver;
    };
    std::vector<Entry> entries;  // sorted by level and number
    u32 files = 0, skipped = 0;
};
// `driver`: only laps recorded under this name, "" for laps without a name; no value: the laps of all drivers
LapPool NavRec_ScanPool(const LapTrack& track, const std::optional<std::string>& driver = {});

std::string NavRec_FormatTrackIdentity(const LapTrack& track);
// driver name from the settings, else the name of the player's slot; empty: neither is set, so laps are recorded without a name
std::string NavRec_DriverName();
