/*
 * Decides which races stand behind a hub's pad, what they ask for and whether they are won, and
 * starts the chosen one. A destination is either a level or, from GemCup0 on, the number of a gem
 * cup's pad. The queries ask SeedPad_Find first and take the seed's answer if there is one; the
 * built-in rules apply otherwise. HubRace_Start then writes the pending mode bits, the cup's state
 * and the hub to return to before it requests the level.
 */
#include "game/world/hub/hub_races.h"

#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "core/ids/pad_number.h"
#include "core/ids/progress.h"
#include "core/ids/text.h"
#include "core/table.h"
#include "game/asks/checks.h"
#include "game/asks/seed_races.h"
#include "game/engine/cards/progress.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_request.h"
#include "game/world/race/track_list.h"

#include <algorithm>
#include <iterator>

using namespace ids;

namespace {
constexpr i32 TrophyTracks = 16, TokensOfCup = 4, TokenColours = 4;

// Trophies that a track's pad asks for without a seed, by level.
constexpr auto Trophies = Table_Of<u8>({7, 9, 8, 0, 4, 6, 0, 14, 3, 1, 12, 12, 10, 15, 4, 11});

i32 arenaNumber(i32 level) {
    const auto found = std::find(CrystalArenas.begin(), CrystalArenas.end(), level);
    return found == CrystalArenas.end() ? -1 : i32(found - CrystalArenas.begin());
}

HubRace firstRace(i32 destination) {
    if (destination >= PadNumber::GemCup0) return HubRace::GemCup;
    if (destination >= 0 && destination < TrophyTracks) return HubRace::Trophy;
    if (destination == Level::GlideForum || destination == Level::AfterburnOval) return HubRace::Relic;
    return arenaNumber(destination) >= 0 ? HubRace::Crystal : HubRace::None;
}
}  // namespace

// Without a seed, destination 0 asks for 7 trophies, for example; with 5 held, missing() is 2.
HubNeed HubRace_Need(i32 destination) {
    if (const SeedPad* const pad = SeedPad_Find(destination)) return pad->need;
    constexpr i32 Relics = 10, Gems = 5;
    const Completion& held = Game().completion;
    if (destination >= 0 && destination < TrophyTracks) return {Model::Trophy, Trophies[destination], held.trophies};
    if (destination == Level::GlideForum) return {Model::Relic, Relics, held.relics};
    if (destination == Level::AfterburnOval) return {Model::Gem, Gems, held.gems};
    // The place in CrystalArenas sets the price: the first arena asks for 1 key, the second for 2.
    if (const i32 arena = arenaNumber(destination); arena >= 0) return {Model::Key, arena + 1, held.keys};
    const i32 colour = destination - PadNumber::GemCup0;  // number of the gem cup: cups 0 to 3 need tokens of one colour, cup 4 needs the tokens of the arenas
    return {Model::Token, TokensOfCup, colour >= 0 && colour < TokenColours ? held.colours[colour] : held.crystals};
}

HubChoices HubRace_Choices(i32 destination) {
    if (const SeedPad* const pad = SeedPad_Find(destination)) return pad->choices;
    const HubRace first = firstRace(destination);
    // Token and relic races appear only once the trophy is won, and they stay on the list after
    // they are won.
    if (first == HubRace::Trophy && HubRace_IsWon(destination, first)) return {{HubRace::Token, HubRace::Relic, HubRace::None}};
    return {{first, HubRace::None, HubRace::None}};
}

bool HubRace_IsWon(i32 destination, HubRace race) {
    if (const SeedPad* const pad = SeedPad_Find(destination)) return pad->isWon[std::size_t(race)];
    if (destination >= TrophyTracks && (race == HubRace::Trophy || race == HubRace::Token)) return true;  // this destination has neither of these races
    switch (race) {
    case HubRace::Trophy: return RewardBit_IsDone(RewardBit::Trophy0 + destination);
    case HubRace::Token: return RewardBit_IsDone(RewardBit::Token0 + destination);
    case HubRace::Relic: return RewardBit_IsDone(RewardBit::relic(2, destination));
    case HubRace::Crystal: return arenaNumber(destination) >= 0 && RewardBit_IsDone(RewardBit::Crystal0 + arenaNumber(destination));
    case HubRace::GemCup: return RewardBit_IsDone(RewardBit::GemCup0 + destination - PadNumber::GemCup0);
    case HubRace::None: break;
    }
    // None counts as won, so the empty places of HubChoices don't keep HubRace_IsAllWon from being
    // true.
    return true;
}

bool HubRace_IsAllWon(i32 destination) {
    if (const SeedPad* const pad = SeedPad_Find(destination)) return pad->isDone;
    // Before the trophy is won, the list of a trophy track holds only that unwon race; afterwards
    // it holds token and relic. So the track is done only with all three.
    const HubChoices left = HubRace_Choices(destination);
    return std::all_of(left.races.begin(), left.races.end(), [&](HubRace race) { return HubRace_IsWon(destination, race); });
}

i16 HubRace_Title(i32 destination) {
    const SeedPad* const pad = SeedPad_Find(destination);
    const i32 level = pad ? pad->titleLevel : destination;
    return i16(level < 0 ? level : ClientText::LevelTitle0 + level);
}

void HubRace_BeginCup(i32 cup) {
    GameState& game = Game();
    game.cupId = cup;
    game.cupRaceIndex = 0;
    std::fill(std::begin(game.cupPoints), std::end(game.cupPoints), 0);
}

static void setModes(HubRace race) {
    constexpr u32 Kinds = GameMode::Relic | GameMode::Crystal | GameMode::Cup | GameMode::BossRace;
    // Trophy and token races give 0, so all four kinds are cleared; a token race differs by its
    // own bit in the second set of modes.
    const u32 kind = race == HubRace::Relic ? GameMode::Relic : race == HubRace::Crystal ? GameMode::Crystal : race == HubRace::GemCup ? GameMode::Cup : 0;
    GameGlobals& g = Globals();
    g.pendingModeSet |= kind;
    g.pendingModeClear |= Kinds & ~kind;
    (race == HubRace::Token ? g.pendingMode2Set : g.pendingMode2Clear) |= GameMode2::TokenRace;
}

bool HubRace_Start(i32 destination, HubRace race) {
    const bool cup = race == HubRace::GemCup;
    const SeedPad* const pad = SeedPad_Find(destination);
    // For a plain level the difference can be negative and is raised to 0; the number is used only
    // for a cup.
    const i32 number = pad ? pad->cup : std::max(destination - PadNumber::GemCup0, 0);
    const i32 level = pad ? SeedPad_StartRace(destination, race) : cup ? TrackList_GemCupLevel(number, 0) : destination;
    // The level is chosen before anything is written here, so a refused race leaves the cup, the
    // pending modes and the hub level as they were.
    if (level < 0) return false;
    if (cup) HubRace_BeginCup(number);
    setModes(race);
    Progress_Adventure().hubLevel = i16(Game().levelId);
    ApLevel_RequestLoad(level);
    return true;
}
