// A track whose files may lie anywhere: the section [CustomTracks] of config.ini names them. Seeds that need these files find them there.
#pragma once
#include "core/types.h"

#include <array>
#include <optional>
#include <string>

struct RecordingUuid {  // identifies a track's recorded lanes
    std::array<u8, 16> uuid;
    u32 revision;  // at least 1
};
struct CustomTrackConfig {
    std::string levPath, vrmPath;  // empty: none
    std::optional<RecordingUuid> recordings;
};
void CustomTracksConfig_Load();  // call once, at the start; nothing changes afterwards
const CustomTrackConfig& CustomTracksConfig_Get();
