// The tracks that the next seed may use, as the runtime has listed them, with what the player has chosen for each.
#pragma once
#include "core/types.h"
#include <map>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <vector>

enum class TrackStart { Out, InPool, OwnPad };

struct SoloTrackEntry {
    std::string id = {}, displayName = {}, revision = {}, author = {};
    std::string build = {}, descriptor = {};                     // of an installed track: its files in short, and its file in the folder "solo"
    std::string levSha256 = {}, vrmSha256 = {}, packTitle = {};  // as far as its descriptor tells
    std::string modes = {}, modeReason = {};                     // modes as they are shown: "Trophy, Relic"
    bool hasTimeTrial = false, needsLaps = false;
    i32 laps = 3;  // when it needs them
    TrackStart start = TrackStart::Out, runtimeStart = TrackStart::Out;
};

// A new list, with the tracks that wait for their laps. On any thread; throws when the answer is none.
std::vector<SoloTrackEntry> SoloImport_ReadTrackEntries(const nlohmann::json& answer);
std::vector<SoloTrackEntry> SoloImport_ReadWaitingTracks(const std::vector<SoloTrackEntry>& listed, std::map<std::string, nlohmann::json>& locators);
void Solo_TakeTrackList(std::vector<SoloTrackEntry> tracks);  // the player's choices stay
void Solo_ClearTrackList();
i32 Solo_GetTrackCount();
const SoloTrackEntry* Solo_GetTrackEntry(i32 index);  // null: there is none
i32 Solo_CountStartTracks();
void SoloPublish_CycleStart(i32 index);
void Solo_StepTrackLaps(i32 index, i32 by);  // 1 to 7
bool SoloPublish_ApplyChosenLaps(i32 index);
