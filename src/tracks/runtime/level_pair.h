// The two files of a custom track: the level and its textures.
#pragma once
#include "tracks/runtime/level_report.h"
#include <optional>
#include <vector>

struct LevelPair {
    std::vector<u8> lev, vrm;
    LevelReport report;
};

// If `LevelPair_Acquire` or `LevelPair_AcquireAndVerify` fails, the pair is empty.
bool LevelPair_Acquire(const std::string& levPath, const std::string& vrmPath, LevelPair& pair, std::string* error = nullptr);
bool LevelPair_AcquireAndVerify(const std::string& levPath, const std::string& vrmPath, LevelPair& pair, std::string* error = nullptr);
bool LevelPair_Verify(LevelPair& pair, std::string* error = nullptr);
bool LevelFiles_VerifyReport(const std::string& levPath, const std::string& vrmPath, LevelReport& report, std::string* error = nullptr);

// Keeps the report's digests, which the caller sets.
bool LevelReport_VerifyFiles(Bytes lev, Bytes vrm, LevelReport& report, std::string* error = nullptr);

struct WeaponCratePlace {
    i16 x, y, z;
    u16 angle;
};
std::optional<std::vector<WeaponCratePlace>> LevelPair_ListWeaponCrates(const LevelPair& pair);
