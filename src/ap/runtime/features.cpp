#include "ap/runtime/features.h"

#include "ap/asks.h"
#include "ap/runtime/ap_runtime.h"
#include "ap/runtime/frame_watchdog.h"
#include "ap/runtime/race_rules.h"
#include "ap/session/ap_session.h"
#include "core/crash.h"
#include "game/asks/multiworld.h"
#include "game/engine/game_state.h"

// Each feature is defined in the file of its name, except ApHudNumbers in hud_facts.cpp.
extern const ApFeature ApRunLog, ApRaceWatch, ApReceivedItems, ApPlanWatch, ApHeldPlaces, ApRewardChecks, ApRacePodium, ApRewardLooks, ApMessageFeed,
    ApStatusFile, ApReceivedRewards, ApRaceEntry, ApGoal, ApKestra, ApTraps, ApDeathLink, ApReceivedDeaths, ApRaceStakes, ApRaceGrants, ApTrackObjects,
    ApCrateSanity, ApLetters, ApItemBoxes, ApAuthorMode, ApLapRecorder, ApRecordedLanes, ApHubTravel, ApHubNotices, ApDemoCamera, ApShortcutRules,
    ApUsefulItems, ApHudNumbers, ApCapabilities, ApCharacters, ApQuenna, ApRivals, ApNeededTracks, ApNeededDownloads, ApConnectionNotices, ApTracker;

namespace {
// The order matters: a feature sees what earlier ones have done in the same frame.
constexpr const ApFeature* Features[] = {
    &ApRunLog,
    &ApPlanWatch,   // logs what can be reached without further items from other worlds
    &ApRaceWatch,   // notices the end of a race, and calls the hook `raceEnd`
    &ApHeldPlaces,  // sends the checks for holding a place and for finishing at a place
    &ApRewardChecks,
    &ApReceivedItems,  // polls the connection, and takes received items
    &ApRacePodium,
    &ApConnectionNotices,
    &ApNeededTracks,  // checks in the background whether the seed's custom tracks are installed
    &ApNeededDownloads,
    &ApMessageFeed,
    &ApStatusFile,
    &ApRewardLooks,
    &ApReceivedRewards,  // turns received items into the game's rewards, such as trophies
    &ApKestra,           // gives the player Masks on the track Kestra Madness
    &ApTraps,
    &ApDemoCamera,
    &ApShortcutRules,
    &ApUsefulItems,
    &ApHudNumbers,
    &ApCapabilities,  // after the traps: one of them weakens the player's kart
    &ApCharacters,
    &ApQuenna,
    &ApRivals,
    &ApRaceStakes,  // decides at the start of a race or cup whether losing can send a death
    &ApDeathLink,
    &ApReceivedDeaths,
    &ApRaceGrants,
    &ApTrackObjects,  // adds crates, which later features look for, and letters and crystals
    &ApCrateSanity,
    &ApLetters,
    &ApItemBoxes,
    &ApAuthorMode,
    &ApLapRecorder,
    &ApRecordedLanes,
    &ApGoal,
    &ApTracker,
    &ApHubNotices,
    &ApHubTravel,
    &ApRaceEntry,  // sets the seed's number of laps and time limit for a race
};

bool runsNow(const ApFeature& feature, const GameState& game) {
    if (feature.frames == FrameKind::Everything) return true;
    return !Adventure_IsOpening() && (feature.frames != FrameKind::Adventure || !Race_IsOutsideSeed(game));
}

template <typename... Parameters, typename... Arguments> void callAll(void (*ApFeature::*hook)(Parameters...), Arguments&&... arguments) {
    for (const ApFeature* const feature : Features)
        if (feature->*hook) (feature->*hook)(arguments...);
}
}  // namespace

void Multiworld_OnLevelLoaded(GameState& game) { callAll(&ApFeature::levelLoaded, game); }
void Multiworld_OnRaceStart(GameState& game) { callAll(&ApFeature::raceStart, game); }
void Multiworld_OnRaceLeft(GameState& game) { callAll(&ApFeature::raceLeft, game); }
void Multiworld_OnStateRestored(GameState& game) { callAll(&ApFeature::stateRestored, game); }
void Multiworld_Draw(GameState& game) { callAll(&ApFeature::draw, game); }

void Features_WriteStatus(StatusText& text) { callAll(&ApFeature::status, text); }
void Features_OnRaceEnd(const FinishedRace& race) { callAll(&ApFeature::raceEnd, race); }
void Features_OnItemsForgotten() { callAll(&ApFeature::itemsForgotten); }
void Features_OnOtherRoom() { callAll(&ApFeature::otherRoom); }
void Features_OnItemEffect(const ReceivedItem& item) { callAll(&ApFeature::itemEffect, item); }

void ApRuntime_Tick(GameState& game) {
    g_crashContext = {ApRace_ReportedLevel(game), u32(game.frameCount), ApSession_IsSlotConnected()};
    ApPerf_BeginApFrame(game);
    for (const ApFeature* const feature : Features)
        if (feature->frame && runsNow(*feature, game)) feature->frame(game);
    ApPerf_EndApFrame();
}
