// The list from which the player chooses tracks for the next seed. It also has tracks that can't be chosen yet, because they need a number of laps.
#pragma once
#include "core/types.h"
#include <map>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <vector>

enum class TrackStart { Out, InPool, OwnPad };

struct SoloTrackEntry {
    std::string id = {}, displayName = {}, revision = {}, author = {};
    std::string build = {}, descriptor = {};  // build: short text made from the files' digests; descriptor: a file in "solo/needs-laps", if needsLaps
    std::string levSha256 = {}, vrmSha256 = {}, packTitle = {};  // packTitle: name of the patch from which the track comes; all are empty if unknown
    std::string modes = {}, modeReason = {};                     // modes: text for the menu, like "Trophy, Relic"
    bool hasTimeTrial = false, needsLaps = false;
    i32 laps = 3;  // only used if needsLaps is true
    TrackStart start = TrackStart::Out, runtimeStart = TrackStart::Out;
};

// Reads the runtime's new list and adds the tracks whose laps the player must still choose. Can run on any thread; throws if the answer is invalid.
std::vector<SoloTrackEntry> SoloImport_ReadTrackEntries(const nlohmann::json& answer);
std::vector<SoloTrackEntry> SoloImport_ReadWaitingTracks(const std::vector<SoloTrackEntry>& listed, std::map<std::string, nlohmann::json>& locators);
void Solo_TakeTrackList(std::vector<SoloTrackEntry> tracks);  // keeps the player's choices
void Solo_ClearTrackList();
i32 Solo_GetTrackCount();
const SoloTrackEntry* Solo_GetTrackEntry(i32 index);  // null if there is no such track
i32 Solo_CountStartTracks();
void SoloPublish_CycleStart(i32 index);
void Solo_StepTrackLaps(i32 index, i32 by);  // laps stay between 1 and 7
bool SoloPublish_ApplyChosenLaps(i32 index);
