// The races behind a seed's pads and garages.
#include "ap/contract/content_plan.h"
#include "ap/contract/entry_progress.h"
#include "ap/contract/seed.h"
#include "ap/runtime/ap_feed.h"
#include "ap/runtime/entry_state.h"
#include "ap/runtime/hub_names.h"
#include "ap/runtime/race_entry.h"
#include "ap/runtime/requirement_text.h"
#include "ap/session/ap_session.h"
#include "core/ids/item.h"
#include "core/ids/model.h"
#include "core/ids/pad_number.h"
#include "core/ids/progress.h"
#include "core/log.h"
#include "core/settings.h"
#include "game/asks/checks.h"
#include "game/asks/seed_races.h"
#include "game/engine/game_globals.h"

#include <algorithm>
#include <map>

using namespace ids;

namespace {
constexpr const char* TrackIsMissing = "TRACK NOT READY: OPTIONS > MODS";
// The index in this table is the TrackMode: racesOf reads it forwards and modeOf searches it
// backwards, so its order must stay that of TrackMode.
constexpr HubRace RaceOfMode[] = {HubRace::Trophy, HubRace::Token, HubRace::Relic};  // by TrackMode

// Descriptions by pad number, all made at the same progress generation. The start value ~0 makes
// the first lookup differ from an ordinary generation, so nothing stale is served.
struct {
    std::map<i32, SeedPad> pads;
    u64 generation = ~u64(0);
} s_seen;

struct Race {
    HubRace race;
    i32 mode;
};
// A cup or a crystal pad yields a single race with mode 0; other pads yield one race for each
// mode, in the plan's order. That order matters, because describe takes its need and its hint from
// the first race.
std::vector<Race> racesOf(const PlanPad& pad) {
    if (pad.isCup) return {{HubRace::GemCup, 0}};
    if (pad.crystalTarget) return {{HubRace::Crystal, 0}};
    std::vector<Race> races;
    for (i32 i = 0; i < pad.modeCount; ++i) races.push_back({RaceOfMode[pad.modes[std::size_t(i)]], pad.modes[std::size_t(i)]});
    return races;
}

// Reports the first requirement that is not met yet, so the order of the rows decides what the
// player sees; an empty need if all are met.
HubNeed needOf(const PlanPad& pad, i32 mode) {
    const RequirementRows rows = ApTracker_RequirementRows(pad, mode, ApEntry_Progress());
    for (i32 i = 0; i < rows.count; ++i)
        if (const RequirementRow& row = rows.rows[std::size_t(i)]; !row.isMet()) return {row.icon, row.needed, row.held};
    return {};
}

SeedPad describe(const PlanPad& pad) {
    SeedPad shown;
    // Races that the pad does not offer stay marked as won; the loop below overwrites only those
    // that it has.
    shown.isWon.fill(true);
    shown.titleLevel = pad.retailId;
    shown.cup = pad.gemPad ? pad.gemPad - PadNumber::GemCup0 : 0;
    shown.name = ApHub_DestinationName(pad);
    // A pad without an entry keeps its name and level but has no races. For the others the list
    // must not be empty, because front() is called on it below.
    if (!pad.hasEntry) return shown;
    const std::vector<Race> races = racesOf(pad);
    std::size_t open = 0, count = 0;
    for (const auto& [race, mode] : races) {
        shown.races[count++] = race;
        shown.isWon[std::size_t(race)] = ApEntry_ModeDone(pad, mode, ApEntry_Progress());
        shown.gives[std::size_t(race)] = ApEntry_RaceGives(pad, mode);
        // `races` receives every race, `choices.races` only the accessible ones, packed from index
        // 0. SeedPad_OnEntered logs the difference as "(grey)".
        if (ApEntry_IsModeAccessible(pad, mode, ApEntry_Progress())) shown.choices.races[open++] = race;
    }
    // Must come after the loop, since it replaces the trophy result that the loop stored with the
    // check of the pad's win location.
    if (pad.vekFirst) shown.isWon[std::size_t(HubRace::Trophy)] = ApSession_IsLocationChecked(pad.winLocation);
    const EntryState access = ApEntry_AccessState(pad.physical);
    shown.isDone = access == EntryState::NothingLeft;
    shown.isBeyondLogic = access == EntryState::OutOfLogic;
    // Without a racer nothing can be chosen, even if the loop found accessible races, so the
    // choices are emptied again and a need of 1 with 0 held is shown.
    if (!ApEntry_HasRacer(pad)) {
        shown.choices = {};
        shown.need = {Model::None, 1, 0};
    } else if (!open) {
        shown.need = needOf(pad, races.front().mode);
    }
    if (const PadPrompt missing = ApTracker_WhatIsMissing(pad, races.front().mode); missing != PadPrompt::None)
        shown.wants = ApTracker_FormatRequirement(pad, missing);
    return shown;
}

// Token gives 1 and Relic 2. Races outside the table, such as Crystal and GemCup, give 0, the same
// mode that racesOf assigns to them.
i32 modeOf(HubRace race) {
    const auto* const found = std::ranges::find(RaceOfMode, race);
    return found == std::end(RaceOfMode) ? 0 : i32(found - RaceOfMode);
}

i32 refuse(i32 pad, i32 destination, const char* notice) {
    ApLog_Print("[AP PAD] pad %d -> dest %d: entry refused, no route can load a race for the open checks (state=%d); kart released\n", pad, destination,
                i32(ApEntry_AccessState(pad)));
    ApFeed_PushText(notice);
    return -1;
}
}  // namespace

// The pointer stays valid while further pads are added, because a std::map does not move its
// nodes. It dangles once a call after a change of progress clears the map, so callers should not
// keep it.
const SeedPad* SeedPad_Find(i32 number) {
    const PlanPad* const pad = ContentPlan_GetTrackRecord(number);
    if (!pad) return nullptr;
    if (const u64 now = ApEntry_ProgressGeneration(); s_seen.generation != now) {
        s_seen.pads.clear();
        s_seen.generation = now;
    }
    const auto found = s_seen.pads.find(number);
    return found != s_seen.pads.end() ? &found->second : &s_seen.pads.emplace(number, describe(*pad)).first->second;
}

bool SeedPad_AsksAlways() {
    // menu of a pad's races: 0 only if useful, 1 always, -1 as the seed says
    const i32 own = g_settings.raceTypeSelector;
    // A setting of 0 or 1 wins over the seed. With -1 the seed decides, and without a bound seed
    // the answer is true.
    return own < 0 ? !ContentPlan_IsBound() || ContentPlan_Get().padClient.raceTypeAlways : own != 0;
}

void SeedPad_OnEntered(i32 number, HubRace chosen) {
    static constexpr const char* Names[HubRaceCount] = {"menu", "Trophy Race", "VEK Challenge", "Relic Race", "Crystal Challenge", "Gem Cup"};
    const SeedPad* const pad = SeedPad_Find(number);
    if (!pad || pad->races[1] == HubRace::None) return;
    std::string rows;
    for (const HubRace race : pad->races)
        if (race != HubRace::None) rows += std::string(" ") + Names[std::size_t(race)] + (std::ranges::count(pad->choices.races, race) ? "" : "(grey)");
    ApLog_Print("[AP PAD] plan pad %d: race menu rows%s -> %s\n", number, rows.c_str(), Names[std::size_t(chosen)]);
}

i32 SeedPad_StartRace(i32 number, HubRace race) {
    const PlanPad* const pad = ContentPlan_GetTrackRecord(number);
    const i32 mode = modeOf(race);
    // Asks the current progress again instead of relying on the choices that the menu was given.
    if (!pad || !ApEntry_HasRacer(*pad) || !ApEntry_IsModeAccessible(*pad, mode, ApEntry_Progress()))
        return refuse(number, ContentPlan_MapPad(number), "NOT OPEN YET");
    const i32 level = RaceEntry_Start(*pad, mode);
    return level >= 0 ? level : refuse(number, ContentPlan_MapPad(number), TrackIsMissing);
}

// Returns true and leaves `race` as it was if there is no seed or no encounter for this boss.
// Otherwise `race` is rewritten, and false means that no level could be prepared.
bool SeedGarage_StartRace(i32 boss, GarageRace& race) {
    if (!ContentPlan_IsBound()) return true;
    const PlanEncounter& encounter = ContentPlan_Get().encounters[std::size_t(boss)];
    if (!encounter.present) return true;
    const PlanPad* const cup = ContentPlan_GetTrackRecord(PadNumber::Garage0 + boss);
    const bool isOther = encounter.seat >= 0 && encounter.seat != Globals().characterIds[0];  // players can't race against their own character
    // The right side is built before the assignment, so `race.character` still holds the caller's
    // character here and survives if the seat is negative or is the player's own.
    race = {cup ? RaceEntry_Start(*cup, TrackMode::Trophy) : RaceEntry_LevelOfBoss(encounter), isOther ? encounter.seat : race.character, cup != nullptr};
    if (race.level < 0) ApFeed_PushText(TrackIsMissing);
    return race.level >= 0;
}
