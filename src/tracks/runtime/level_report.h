// Finds out for which races the files of a custom track can be used, without running anything of them. Has no state, so any thread may call this.
#pragma once
#include "core/digest.h"
#include <string>

struct LevelCounts {
    u32 instances, checkpoints, startPositions, lanes;
    u32 crates, fruitCrates, looseFruit, timeCrates, letters[3], crystals, model21, model35;
    u32 quads, superTurboPadQuads;
    bool hasTerrainMarker;
    u32 weaponCrates;
    u32 finishGap;  // distance from a lap's last checkpoints to the first; NoFinishGap if no way leads there
    static constexpr u32 NoFinishGap = 0xFFFFFFFF;

    u32 guaranteedFruit() const { return looseFruit + 5 * fruitCrates; }
};

enum class LevelMode { TimeTrial, RelicRace, VekChallenge, Arcade, CrystalChallenge, Count };
enum class LevelVerdict { Indeterminate, NotDetected, Detected, Error };
const char* LevelReport_ModeName(LevelMode mode);  // both names are for logs and reports, and unused at present
const char* LevelReport_VerdictName(LevelVerdict verdict);
struct LevelDetection {
    LevelVerdict verdict;
    std::string text;
};

struct LevelReport {
    std::string levSha256, vrmSha256;  // 64 lower-case digits
    u32 levBytes = 0, vrmBytes = 0;
    bool filesPassed = false;  // true: both files are sound
    LevelCounts counts = {};
    LevelDetection detections[static_cast<int>(LevelMode::Count)] = {};

    const LevelDetection& of(LevelMode mode) const { return detections[static_cast<int>(mode)]; }
};

// Fills the counts and detections of a level. After a failure the counts found so far stay.
bool LevelReport_AnalyseLev(Bytes lev, LevelReport& report, std::string* error = nullptr);

bool LevelReport_IsRaceReady(const LevelReport* report, std::string* refusal = nullptr);  // true: fit for a race with computer karts
bool LevelReport_IsLapReady(const LevelReport* report, std::string* refusal = nullptr);   // true: fit for laps alone
bool LevelReport_HasEnoughFruit(const LevelReport& report);                               // true: has enough fruit for the ten of a Quenna
