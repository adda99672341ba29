#include "game/world/hub/hub_races.h"

#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "core/ids/model.h"
#include "core/ids/progress.h"
#include "game/engine/cards/progress.h"
#include "game/engine/game_globals.h"
#include "game/engine/loading/level_request.h"
#include "game/world/race/track_list.h"

#include <algorithm>
#include <iterator>

using namespace ids;

namespace {
constexpr i32 TrophyTracks = 16, TokensOfCup = 4, TokenColours = 4;

bool isWon(i32 bit) { return Progress_Adventure().rewardBits[bit / 32] >> (bit % 32) & 1; }

// Trophies that the sixteen tracks ask for, by level.
constexpr u8 Trophies[TrophyTracks] = {7, 9, 8, 0, 4, 6, 0, 14, 3, 1, 12, 12, 10, 15, 4, 11};

i32 arenaNumber(i32 level) {
    const auto found = std::find(CrystalArenas.begin(), CrystalArenas.end(), level);
    return found == CrystalArenas.end() ? -1 : i32(found - CrystalArenas.begin());
}

HubRace firstRace(i32 destination) {
    if (destination >= FirstCupPad) return HubRace::GemCup;
    if (destination >= 0 && destination < TrophyTracks) return HubRace::Trophy;
    if (destination == Level::GlideForum || destination == Level::AfterburnOval) return HubRace::Relic;
    return arenaNumber(destination) >= 0 ? HubRace::Crystal : HubRace::None;
}
}  // namespace

HubNeed HubRace_Need(i32 destination) {
    constexpr i32 Relics = 10, Gems = 5;
    const Completion& held = Game().completion;
    if (destination >= 0 && destination < TrophyTracks) return {Model::Trophy, Trophies[destination], held.trophies};
    if (destination == Level::GlideForum) return {Model::Relic, Relics, held.relics};
    if (destination == Level::AfterburnOval) return {Model::Gem, Gems, held.gems};
    if (const i32 arena = arenaNumber(destination); arena >= 0) return {Model::Key, arena + 1, held.keys};
    const i32 colour = destination - FirstCupPad;  // the fifth are the tokens of the arenas
    return {Model::Token, TokensOfCup, colour >= 0 && colour < TokenColours ? held.colours[colour] : held.crystals};
}

HubChoices HubRace_Choices(i32 destination) {
    const HubRace first = firstRace(destination);
    if (first == HubRace::Trophy && HubRace_IsWon(destination, first)) return {{HubRace::Token, HubRace::Relic}};
    return {{first, HubRace::None}};
}

bool HubRace_IsWon(i32 destination, HubRace race) {
    switch (race) {
    case HubRace::Trophy: return isWon(RewardBit::Trophy0 + destination);
    case HubRace::Token: return isWon(RewardBit::Token0 + destination);
    case HubRace::Relic: return isWon(RewardBit::Sapphire0 + destination);
    case HubRace::Crystal: return isWon(RewardBit::Crystal0 + arenaNumber(destination));
    case HubRace::GemCup: return isWon(RewardBit::GemCup0 + destination - FirstCupPad);
    case HubRace::None: break;
    }
    return true;
}

bool HubRace_IsAllWon(i32 destination) {
    const HubChoices left = HubRace_Choices(destination);
    return std::all_of(left.races.begin(), left.races.end(), [&](HubRace race) { return HubRace_IsWon(destination, race); });
}

// The first of a cup's four races.
static i32 beginCup(i32 cup) {
    GameState& game = Game();
    game.cupId = cup;
    game.cupRaceIndex = 0;
    std::fill(std::begin(game.cupPoints), std::end(game.cupPoints), 0);
    return TrackList_GemCupLevel(cup, 0);
}

void HubRace_Start(i32 destination, HubRace race) {
    constexpr u32 Kinds = GameMode::Relic | GameMode::Crystal | GameMode::Cup | GameMode::BossRace;
    const u32 kind = race == HubRace::Relic ? GameMode::Relic : race == HubRace::Crystal ? GameMode::Crystal : race == HubRace::GemCup ? GameMode::Cup : 0;
    GameGlobals& g = Globals();
    Progress_Adventure().hubLevel = i16(Game().levelId);  // where the race leads back to
    g.pendingModeSet |= kind;
    g.pendingModeClear |= Kinds & ~kind;
    (race == HubRace::Token ? g.pendingMode2Set : g.pendingMode2Clear) |= GameMode2::TokenRace;
    ApLevel_RequestLoad(race == HubRace::GemCup ? beginCup(destination - FirstCupPad) : destination);
}
