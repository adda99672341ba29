// The folder of recorded laps. A file is never replaced: each race gets one of its own.
#pragma once
#include "ap/lanes/lap_file.h"

const std::string& LapFolder();
inline constexpr i32 MostLapFiles = 999;  // of a level

struct LapFileName {
    i32 level = 0, number = 0;
    std::string path() const;
};

i32 NavRec_CountLapFiles(i32 level);                                   // the highest number in use
LapFileResult NavRec_LoadFile(const std::string& path, LapFile& out);  // whole; what fails is logged by the caller
std::string NavRec_StoreFile(i32 level, Bytes data);                   // its path; empty when there was no way to keep it, and the log tells why

struct LapPool {
    struct Entry {
        LapFileName file;
        std::string driver;
    };
    std::vector<Entry> entries;  // by level and number
    u32 files = 0, skipped = 0;
};
LapPool NavRec_ScanPool(const LapTrack& track, const std::string& driver);  // of everybody when no driver is named

std::string NavRec_FormatTrackIdentity(const LapTrack& track);
std::string NavRec_DriverName();  // by the settings; empty: none is known
