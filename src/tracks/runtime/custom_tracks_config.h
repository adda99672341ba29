// The one track whose files lie wherever the player wants: the section [CustomTracks] of config.ini names them. A seed that pins them finds them there.
#pragma once
#include "core/types.h"

#include <array>
#include <optional>
#include <string>

struct RecordingUuid {  // what a track's recorded lanes are kept under
    std::array<u8, 16> uuid;
    u32 revision;  // from 1
};
struct CustomTrackConfig {
    std::string levPath, vrmPath;  // empty: none
    std::optional<RecordingUuid> recordings;
};
void CustomTracksConfig_Load();  // once, at the start: then it never changes
const CustomTrackConfig& CustomTracksConfig_Get();
