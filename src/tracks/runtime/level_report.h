// Examines a custom track's level file, and decides for which races the track is fit.
#pragma once
#include "core/digest.h"
#include <string>

struct LevelCounts {
    u32 instances, checkpoints, startPositions, lanes;
    u32 crates, fruitCrates, looseFruit, timeCrates, letters[3], crystals, model21, model35;
    u32 quads, superTurboPadQuads;
    bool hasTerrainMarker;
    u32 weaponCrates;
    u32 finishGap;  // distance from a lap's last checkpoint to its first; NoFinishGap: no closed lap
    static constexpr u32 NoFinishGap = 0xFFFFFFFF;

    u32 guaranteedFruit() const { return looseFruit + 5 * fruitCrates; }
};

enum class LevelMode { TimeTrial, RelicRace, VekChallenge, Arcade, CrystalChallenge, Count };
enum class LevelVerdict { Indeterminate, NotDetected, Detected, Error };
const char* LevelReport_ModeName(LevelMode mode);  // unused at present, like `LevelReport_VerdictName`
const char* LevelReport_VerdictName(LevelVerdict verdict);
struct LevelDetection {
    LevelVerdict verdict;
    std::string text;
};

struct LevelReport {
    std::string levSha256, vrmSha256;  // digests of both files, as 64 lower-case hexadecimal digits; the functions below don't set them
    u32 levBytes = 0, vrmBytes = 0;
    bool filesPassed = false;  // also true if the level alone was checked
    LevelCounts counts = {};
    LevelDetection detections[static_cast<int>(LevelMode::Count)] = {};

    const LevelDetection& of(LevelMode mode) const { return detections[static_cast<int>(mode)]; }
};

// False: the file is damaged, and the counts may be incomplete.
bool LevelReport_AnalyseLev(Bytes lev, LevelReport& report, std::string* error = nullptr);

bool LevelReport_IsRaceReady(const LevelReport* report, std::string* refusal = nullptr);  // true: fit for a race with computer karts
bool LevelReport_IsLapReady(const LevelReport* report, std::string* refusal = nullptr);   // true: fit for races without computer karts
bool LevelReport_HasEnoughFruit(const LevelReport& report);                               // true: has at least the ten fruit that a Quenna check needs
