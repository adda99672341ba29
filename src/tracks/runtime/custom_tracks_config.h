// The one track whose files a seed's descriptor may ask for: from the section [CustomTracks] of config.ini, or chosen by the track manager or a plan.
#pragma once
#include "core/types.h"

#include <array>
#include <optional>
#include <string>

struct ManagerPackageState;
struct PackageRecord;

struct RecordingUuid {  // what a track's recorded lanes are kept under
    std::array<u8, 16> uuid;
    u32 revision;  // from 1
};
struct CustomTrackConfig {
    std::string levPath, vrmPath;  // empty: none
    std::string cupName;           // in place of the cup's; fits the game's big font
    std::optional<RecordingUuid> recordings;
};
void CustomTracksConfig_Load();  // once; what follows does it, too
const CustomTrackConfig& CustomTracksConfig_Get();

// In place of what the file says. False, and nothing changes, unless the package is ready.
bool CustomTracksConfig_SelectManagerPackage(const PackageRecord& entry, const ManagerPackageState& state);
bool CustomTracksConfig_SelectPlanPackage(const std::string& levPath, const std::string& vrmPath, const std::string& raceName);
