// Files of recorded laps that computer karts can follow.
#pragma once
#include "core/digest.h"
#include "game/engine/formats/nav_path.h"

#include <array>
#include <string>
#include <vector>

enum class LapFileResult {
    Ok,
    TooShort,
    BadMagic,
    UnknownVersion,
    OtherLayout,
    SizeDiffers,
    LapCount,
    HashDiffers,
    NodeCount,
    OffsetsOutside,
    SpansOverlap,
    ConstantZone,
    TimesNotMonotonic,
    NoBuffer
};
const char* LapFileResult_Text(LapFileResult result);

struct LapTrack {  // the track of a lap: a track of the disc is known by its level, a custom one by its uuid and revision
    i32 level = -1;
    bool isCustom = false;
    std::array<u8, 16> uuid{};
    u32 revision = 0;

    bool matches(const LapTrack& other) const {
        return isCustom == other.isCustom && (isCustom ? uuid == other.uuid && revision == other.revision : level == other.level);
    }
};

enum class Shortcut : u8 { None, Taken, Unknown };
struct RecordedLap {
    u32 frames = 0, samples = 0;  // frames: duration in 1/30 s; samples: number of samples from which the nodes were made
    Shortcut shortcut = Shortcut::Unknown;
    u16 masks = 0, turbos = 0;
    std::vector<NavFrame> nodes;
    std::vector<u32> times;  // when the kart passed each node, in 1/30 s from the start of the lap
};

struct LapFile {
    static constexpr std::size_t Largest = 1 << 20, MostLaps = 3, FewestNodes = 8, MostNodes = 1024, NameLength = 32;
    LapTrack track;
    std::string build, driver;      // build: version of the program that recorded the laps; driver: empty if the driver is anonymous
    std::array<u16, 2> settings{};  // number of laps and difficulty of the race
    u32 mode = 0;                   // GameMode bits of the race
    std::vector<RecordedLap> laps;
};

LapFileResult LapFile_Write(const LapFile& file, std::vector<u8>& out);
LapFileResult LapFile_Read(Bytes data, LapFile& out);
// Reads everything except the laps. `start`: at least the file's first 128 bytes; `size`: size of the whole file.
LapFileResult LapFile_ReadHead(Bytes start, std::size_t size, LapFile& out);
