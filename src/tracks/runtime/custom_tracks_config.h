// The section [CustomTracks] of config.ini. The player can name two files of a track there, in any folder, for seeds that need exactly these files.
#pragma once
#include "core/types.h"

#include <array>
#include <optional>
#include <string>

struct RecordingUuid {  // identifies lanes that are recorded on the track; at present only logged
    std::array<u8, 16> uuid;
    u32 revision;  // at least 1
};
struct CustomTrackConfig {
    std::string levPath, vrmPath;  // an empty path: the player has not named this file
    std::optional<RecordingUuid> recordings;
};
void CustomTracksConfig_Load();  // later calls do nothing
const CustomTrackConfig& CustomTracksConfig_Get();
