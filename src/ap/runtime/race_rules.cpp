/*
 * Judges from mode bits, player count and active track whether a race counts for the seed.
 * `Race_AllowsChecks` and `Race_IsOutsideSeed` are not opposites: an adventure race begun in
 * another seed allows no checks, yet isn't reported as outside.
 */
#include "ap/runtime/race_rules.h"

#include "ap/runtime/race_entry.h"
#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/ids/level.h"
#include "game/asks/custom_tracks.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/game_mode.h"

using namespace ids;

static bool isOnCustomTrack(const GameState& game) { return ActiveTrack_IsActiveFor(game.levelId, GameMode_ClassifyCurrent()); }

bool Race_AllowsChecks() {
    const GameState& game = Game();
    // One bit of `AdventureRaceNone` is enough to rule the race out, whatever other mode bits are
    // set.
    const bool isOfAdventure = (game.gameMode & GameMode::AdventureRaceAny) && !(game.gameMode & GameMode::AdventureRaceNone);
    return game.playerCount == 1 && isOfAdventure && !isOnCustomTrack(game) && !RaceEntry_IsOfOtherSeed();
}

bool Race_IsOutsideSeed(const GameState& game) {
    const bool isRace = !(game.gameMode & (GameMode::MenuScene | GameMode::Cutscene));  // menus keep the mode bits of the last race
    const bool isOther = (game.gameMode & GameMode::AdventureRaceNone) || game.playerCount > 1;
    // The custom track is tested apart from `isRace`, so it counts as outside even while a menu or
    // cutscene bit is set.
    return (isRace && isOther) || isOnCustomTrack(game);
}

bool Race_IsOverFor(const Driver& driver) { return (driver.kartFlags & KartFlag::Finished) || (Game().gameMode & GameMode::RaceOver); }

i32 ApRace_ReportedLevel(const GameState& game) { return isOnCustomTrack(game) ? ReportedLevelCustom : game.levelId; }
