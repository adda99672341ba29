// Examines the files of a custom track and decides for which races the track can be used. May be called from any thread.
#pragma once
#include "core/digest.h"
#include <string>

struct LevelCounts {
    u32 instances, checkpoints, startPositions, lanes;
    u32 crates, fruitCrates, looseFruit, timeCrates, letters[3], crystals, model21, model35;
    u32 quads, superTurboPadQuads;
    bool hasTerrainMarker;
    u32 weaponCrates;
    u32 finishGap;  // distance from a lap's last checkpoint back to its first; NoFinishGap: the checkpoints form no closed lap
    static constexpr u32 NoFinishGap = 0xFFFFFFFF;

    u32 guaranteedFruit() const { return looseFruit + 5 * fruitCrates; }
};

enum class LevelMode { TimeTrial, RelicRace, VekChallenge, Arcade, CrystalChallenge, Count };
enum class LevelVerdict { Indeterminate, NotDetected, Detected, Error };
const char* LevelReport_ModeName(LevelMode mode);  // this function and the next are unused at present
const char* LevelReport_VerdictName(LevelVerdict verdict);
struct LevelDetection {
    LevelVerdict verdict;
    std::string text;
};

struct LevelReport {
    std::string levSha256, vrmSha256;  // digests of both files, as 64 lower-case hexadecimal digits; the functions below don't set them
    u32 levBytes = 0, vrmBytes = 0;
    bool filesPassed = false;  // true: the level file is sound, and so is the texture file if LevelReport_VerifyFiles has checked both
    LevelCounts counts = {};
    LevelDetection detections[static_cast<int>(LevelMode::Count)] = {};

    const LevelDetection& of(LevelMode mode) const { return detections[static_cast<int>(mode)]; }
};

// Checks a level file, counts what the level contains, and finds out for which races that is enough. False for a damaged file: then the counts are incomplete.
bool LevelReport_AnalyseLev(Bytes lev, LevelReport& report, std::string* error = nullptr);

bool LevelReport_IsRaceReady(const LevelReport* report, std::string* refusal = nullptr);  // true: fit for a race with computer karts
bool LevelReport_IsLapReady(const LevelReport* report, std::string* refusal = nullptr);   // true: fit for races without computer karts, such as time trials
bool LevelReport_HasEnoughFruit(const LevelReport& report);                               // true: has at least the ten fruit that a Quenna check needs
