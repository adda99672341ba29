/*
 * Does the bookkeeping at a finish and then counts down to the end panel. Race_OnFinish starts the
 * countdown, settles a battle, adds cup points and informs the records; Race_StepAfterFinish then
 * counts the frames up and the countdown down to 0.
 */
#include "game/world/race/race_finish.h"

#include "core/ids/game_mode.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/race_time.h"
#include "game/world/race/battle.h"
#include "states/records.h"

#include <iterator>

using namespace ids;

namespace {
constexpr i16 PanelFrames = 150;  // until the end panel

void countCupPoints(GameState& game) {
    constexpr i32 Points[] = {9, 6, 3, 1};
    for (i32 place = 0; place < i32(std::size(Points)); ++place)
        if (const Driver* const driver = game.driversByRank[place]) game.cupPoints[driver->driverId & 7] += Points[place];
}
}  // namespace

void Race_OnFinish(GameState& game) {
    game.endOfRaceCountdown = PanelFrames;
    Globals().endOfRaceFrames = 0;
    if (game.gameMode & GameMode::Battle) Battle_Settle(game);
    // driversByRank must be final here. The points are added to running totals, so a second call
    // would count them twice.
    if ((game.gameMode & GameMode::Cup) || (game.gameMode2 & GameMode2::ArcadeCup)) countCupPoints(game);
    Records_OnRaceFinish();
}

void Race_StepAfterFinish(GameState& game) {
    ++Globals().endOfRaceFrames;
    if (game.endOfRaceCountdown <= 0) return;
    if (game.gameMode & GameMode::Arcade && game.playerCount > 1)
        game.endOfRaceCountdown = 0;
    else if (!fps60Mode || (Globals().frameCounter & 1))
        --game.endOfRaceCountdown;
}
