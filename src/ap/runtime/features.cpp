#include "ap/runtime/features.h"

#include "ap/runtime/ap_runtime.h"
#include "ap/runtime/race_rules.h"
#include "game/asks/multiworld.h"

// Defined in the files of the same names.
extern const ApFeature ApRaceWatch;

namespace {
// The order counts: a feature sees what those before it have done in the same frame.
constexpr const ApFeature* Features[] = {
    &ApRaceWatch,  // race ends
};

bool runsNow(const ApFeature& feature, const GameState& game) { return feature.frames != FrameKind::Adventure || !Race_IsOutsideSeed(game); }

template <typename... Parameters, typename... Arguments> void callAll(void (*ApFeature::*hook)(Parameters...), Arguments&&... arguments) {
    for (const ApFeature* const feature : Features)
        if (feature->*hook) (feature->*hook)(arguments...);
}
}  // namespace

void Multiworld_OnLevelLoaded(GameState& game) { callAll(&ApFeature::levelLoaded, game); }
void Multiworld_OnRaceStart(GameState& game) { callAll(&ApFeature::raceStart, game); }
void Multiworld_OnStateRestored(GameState& game) { callAll(&ApFeature::stateRestored, game); }
void Multiworld_Draw(GameState& game) { callAll(&ApFeature::draw, game); }

void Features_OnRaceEnd(const FinishedRace& race) { callAll(&ApFeature::raceEnd, race); }
void Features_OnNewConnection() { callAll(&ApFeature::newConnection); }
void Features_OnItemReceived(const ReceivedItem& item) { callAll(&ApFeature::itemReceived, item); }
void Features_OnItemEffect(const ReceivedItem& item) { callAll(&ApFeature::itemEffect, item); }

void ApRuntime_Tick(GameState& game) {
    for (const ApFeature* const feature : Features)
        if (feature->frame && runsNow(*feature, game)) feature->frame(game);
}
