// Laps that somebody has driven, as a file: evenly spaced places that computer karts can follow, with the time at each. Files come from other people, so
// reading believes nothing.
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

struct LapTrack {  // where laps belong: a track of the disc by its level, a custom one by its own identity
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
    u32 frames = 0, samples = 0;  // 30 a second; samples that it was made from
    Shortcut shortcut = Shortcut::Unknown;
    u16 masks = 0, turbos = 0;
    std::vector<NavFrame> nodes;
    std::vector<u32> times;  // of each node, in samples
};

struct LapFile {
    static constexpr std::size_t Largest = 1 << 20, MostLaps = 3, FewestNodes = 8, MostNodes = 1024, NameLength = 32;
    LapTrack track;
    std::string build, driver;  // driver: empty for an anonymous one
    std::array<u16, 2> settings{};
    u32 mode = 0;  // GameMode of the race
    std::vector<RecordedLap> laps;
};

LapFileResult LapFile_Write(const LapFile& file, std::vector<u8>& out);
LapFileResult LapFile_Read(Bytes data, LapFile& out);
LapFileResult LapFile_ReadHead(Bytes start, std::size_t size, LapFile& out);  // all but the laps, from the first 128 bytes
