// The two files that every custom track has: the level and its textures.
#pragma once
#include "tracks/runtime/level_report.h"
#include <optional>
#include <vector>

struct LevelPair {
    std::vector<u8> lev, vrm;
    LevelReport report;
};

// `LevelPair_Acquire` reads the files, and `LevelPair_Verify` checks what was read. If one of the first two functions fails, the pair is empty.
bool LevelPair_Acquire(const std::string& levPath, const std::string& vrmPath, LevelPair& pair, std::string* error = nullptr);
bool LevelPair_AcquireAndVerify(const std::string& levPath, const std::string& vrmPath, LevelPair& pair, std::string* error = nullptr);
bool LevelPair_Verify(LevelPair& pair, std::string* error = nullptr);
bool LevelFiles_VerifyReport(const std::string& levPath, const std::string& vrmPath, LevelReport& report, std::string* error = nullptr);

// Checks a level and its textures, and fills the report. Only the report's digests aren't computed: they stay as the caller has set them.
bool LevelReport_VerifyFiles(Bytes lev, Bytes vrm, LevelReport& report, std::string* error = nullptr);

struct WeaponCratePlace {
    i16 x, y, z;
    u16 angle;
};
std::optional<std::vector<WeaponCratePlace>> LevelPair_ListWeaponCrates(const LevelPair& pair);
