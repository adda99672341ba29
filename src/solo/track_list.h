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
    // build: 32 hex digits that tell the track's builds apart; descriptor: file name in "solo/needs-laps", only if needsLaps is true
    std::string build = {}, descriptor = {};
    // levSha256, vrmSha256: digests of the track's files; empty if unknown. packTitle: name of the patch from which the track comes; UnknownPatchTitle if the
    // patch has no known name, empty if no patch is known
    std::string levSha256 = {}, vrmSha256 = {}, packTitle = {};
    std::string modes = {}, modeReason = {};  // modes: the kinds of race that the track offers, like "Trophy, Relic"; modeReason: unused at present
    bool hasTimeTrial = false, needsLaps = false;
    i32 laps = 3;  // the number that the player chooses if needsLaps is true; otherwise unused
    TrackStart start = TrackStart::Out, runtimeStart = TrackStart::Out;
};

// Reads the runtime's new list and adds the tracks whose laps the player must still choose. Can run on any thread; throws if the answer is invalid.
std::vector<SoloTrackEntry> SoloImport_ReadTrackEntries(const nlohmann::json& answer);
std::vector<SoloTrackEntry> SoloImport_ReadWaitingTracks(const std::vector<SoloTrackEntry>& listed, std::map<std::string, nlohmann::json>& locators);
void Solo_TakeTrackList(std::vector<SoloTrackEntry> tracks);  // replaces the list; tracks that stay keep the player's choices
void Solo_ClearTrackList();
i32 Solo_GetTrackCount();
const SoloTrackEntry* Solo_GetTrackEntry(i32 index);  // null if there is no such track
i32 Solo_CountStartTracks();
void SoloPublish_CycleStart(i32 index);
void Solo_StepTrackLaps(i32 index, i32 by);  // changes the number of laps by one, up or down, between 1 and 7; only for tracks with `needsLaps`
bool SoloPublish_ApplyChosenLaps(i32 index);
