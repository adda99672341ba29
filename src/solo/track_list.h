// The list from which the player chooses tracks for the next seed.
#pragma once
#include "core/types.h"
#include <map>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <vector>

enum class TrackStart { Out, InPool, OwnPad };

struct SoloTrackEntry {
    std::string id = {}, displayName = {}, revision = {}, author = {};
    // build: 32 hex digits, different for each build of the track; descriptor: file name in "solo/needs-laps"
    std::string build = {}, descriptor = {};
    // Digests are empty if unknown. packTitle: name of the disc patch from which the track comes, if any.
    std::string levSha256 = {}, vrmSha256 = {}, packTitle = {};
    std::string modes = {}, modeReason = {};  // modes: like "Trophy, Relic"; nothing reads `modeReason`
    bool hasTimeTrial = false, needsLaps = false;
    i32 laps = 3;  // the player's choice if needsLaps is true
    TrackStart start = TrackStart::Out, runtimeStart = TrackStart::Out;
};

// Can run on any thread; throws if `answer` isn't an object.
std::vector<SoloTrackEntry> SoloImport_ReadTrackEntries(const nlohmann::json& answer);
std::vector<SoloTrackEntry> SoloImport_ReadWaitingTracks(const std::vector<SoloTrackEntry>& listed, std::map<std::string, nlohmann::json>& locators);
void Solo_TakeTrackList(std::vector<SoloTrackEntry> tracks);  // tracks that stay keep the player's choices
void Solo_ClearTrackList();
i32 Solo_GetTrackCount();
const SoloTrackEntry* Solo_GetTrackEntry(i32 index);
i32 Solo_CountStartTracks();
void SoloPublish_CycleStart(i32 index);
void Solo_StepTrackLaps(i32 index, i32 by);  // only for tracks with `needsLaps`
bool SoloPublish_ApplyChosenLaps(i32 index);
