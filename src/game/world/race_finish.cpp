/*
 * Closes a race in two stages. At the finish it starts the countdown to the end panel, settles
 * battle standings or cup points, and then has the records updated. After that, a step in each
 * frame counts the frames since the finish and runs the countdown down to zero. Race_OnFinish must
 * run once per race, since it adds to standings and points that carry over.
 */
#include "game/world/race_finish.h"

#include "core/ids/game_mode.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"
#include "game/engine/race_time.h"
#include "states/records.h"

#include <algorithm>
#include <iterator>

using namespace ids;

namespace {
constexpr i16 PanelFrames = 150;  // until the end panel
constexpr i32 Teams = 4;

// Points, or lives that are left, by team.
void settleBattle(GameState& game) {
    BattleState& battle = game.battle;
    i32 scores[Teams];
    // Works on a copy, so that the sums of lives below don't replace the battle's own points.
    std::copy(std::begin(battle.scores), std::end(battle.scores), scores);
    if (game.gameMode & GameMode::BattleLives) {
        std::fill(std::begin(scores), std::end(scores), 0);
        for (i32 seat = 0; seat < game.playerCount; ++seat) scores[battle.teams[seat] % Teams] += battle.lives[seat];
    }
    for (i32 team = 0; team < Teams; ++team) {
        if (!(battle.teamsInPlay >> team & 1)) continue;
        // A team's place is the number of teams in play with a higher score: scores 5, 5 and 3
        // give places 0, 0 and 2.
        i32 better = 0;  // equal teams share a place
        for (i32 other = 0; other < Teams; ++other) better += (battle.teamsInPlay >> other & 1) && scores[other] > scores[team];
        if (better < i32(std::size(battle.standings[team]))) ++battle.standings[team][better];
    }
}

void countCupPoints(GameState& game) {
    // By rank from first to fourth; later ranks get nothing.
    constexpr i32 Points[] = {9, 6, 3, 1};
    for (i32 place = 0; place < i32(std::size(Points)); ++place)
        if (const Driver* const driver = game.driversByRank[place]) game.cupPoints[driver->driverId & 7] += Points[place];
}
}  // namespace

void Race_OnFinish(GameState& game) {
    game.endOfRaceCountdown = PanelFrames;
    Globals().endOfRaceFrames = 0;
    if (game.gameMode & GameMode::Battle) settleBattle(game);
    if ((game.gameMode & GameMode::Cup) || (game.gameMode2 & GameMode2::ArcadeCup)) countCupPoints(game);
    Records_OnRaceFinish();
}

void Race_StepAfterFinish(GameState& game) {
    ++Globals().endOfRaceFrames;
    if (game.endOfRaceCountdown <= 0) return;
    // Several players in an arcade race skip the wait. Otherwise the countdown moves only in odd
    // frames at 60 frames per second, so it lasts as long as at the lower rate.
    if (game.gameMode & GameMode::Arcade && game.playerCount > 1)
        game.endOfRaceCountdown = 0;
    else if (!fps60Mode || (Globals().frameCounter & 1))
        --game.endOfRaceCountdown;
}
