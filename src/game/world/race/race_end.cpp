/*
 * Ends a race or battle and times the stay of its results. All players being in, the clock, the
 * crystals or a received loss lead to Race_End, which sets RaceOver, starts the countdown, has
 * missing times estimated and books points and records. RaceOver then keeps the entry functions
 * from ending the race again. Race_StepResults runs on the frames after that.
 */
#include "game/world/race/race_end.h"

#include "core/ids/game_mode.h"
#include "core/ids/kart.h"
#include "core/table.h"
#include "game/asks/checks.h"
#include "game/asks/race_clock.h"
#include "game/asks/records.h"
#include "game/asks/seed_display.h"
#include "game/engine/driver.h"
#include "game/engine/frame_rate.h"
#include "game/engine/game_globals.h"
#include "game/engine/race_time.h"
#include "game/world/race/battle_score.h"
#include "game/world/race/race_kind.h"
#include "game/world/race/race_laps.h"
#include "game/world/race/race_result.h"

#include <algorithm>
#include <iterator>

using namespace ids;

namespace {
bool playersAreIn(const GameState& game) {
    i32 racing = 0;
    // A seat without a driver doesn't count as racing, so with no player karts at all the answer
    // is true.
    for (i32 seat = 0; seat < game.playerCount; ++seat)
        if (const Driver* const driver = game.drivers[seat]) racing += !(driver->kartFlags & KartFlag::Finished);
    const bool isAmongFriends = game.playerCount > 1 && !game.aiCount;
    return !racing || (racing == 1 && isAmongFriends);  // without computer karts, the last of several players needn't drive to the finish
}

bool isTimeUp(const GameState& game) {
    constexpr u32 TimedBattle = GameMode::Battle | GameMode::BattleTimed;
    // Battle and BattleTimed must both be set, hence the comparison with the whole mask.
    const bool isTimed = (game.gameMode & TimedBattle) == TimedBattle || (game.gameMode & GameMode::Crystal);
    return isTimed && game.timeLimit > 0 && game.raceClock >= game.timeLimit;
}

void countCupPoints(GameState& game) {
    static constexpr auto Points = Table_Of<i32>({9, 6, 3, 1});
    for (i32 place = 0; place < i32(std::size(Points)); ++place)
        if (const Driver* const driver = game.driversByRank[place]) game.cupPoints[driver->driverId & 7] += Points[place];
}
}  // namespace

bool Race_IsRunning(const GameState& game) {
    constexpr u32 Stands = GameMode::AnyPause | GameMode::StartIntro | GameMode::RaceOver | GameMode::NoHudMask;
    return game.overlayIndex == Overlay::Race && !(game.gameMode & Stands) && Globals().loadStep == LoadStep::None;
}

void Race_EndWhenPlayersAreIn(GameState& game) {
    if ((game.gameMode & GameMode::RaceOver) || !playersAreIn(game)) return;
    // Race_End comes first: it estimates a time for the player still driving, which it would skip
    // for a kart marked Finished. With RaceOver set, Race_EndForDriver then keeps that kart's
    // present rank.
    Race_End(game);
    for (i32 seat = 0; seat < game.playerCount; ++seat)
        if (Driver* const driver = game.drivers[seat]) Race_EndForDriver(*driver);  // also for the player who hasn't finished
}

void Race_EndWithClock(GameState& game) {
    if (!Race_IsRunning(game) || !game.drivers[0]) return;
    if (isTimeUp(game))
        Race_EndForAll(game);
    else if (Race_IsCrystalChallenge(game) && Race_HasAllCrystals(game))
        Race_End(game);
}

void Race_EndForAll(GameState& game) {
    if (game.gameMode & GameMode::RaceOver) return;
    // Sets the flag directly, so no kart gets a new rank or is handed to the computer as in
    // Race_EndForDriver.
    for (const Ptr<Driver> driver : game.drivers)
        if (driver) driver->kartFlags |= KartFlag::Finished;
    Race_End(game);
}

// Has no guard of its own, so callers test RaceOver first; a second call would add the cup points
// again. driversByRank must be up to date, since times and points follow it.
void Race_End(GameState& game) {
    constexpr i16 ResultFrames = 150;
    game.gameMode |= GameMode::RaceOver;
    game.race.endCountdown = ResultFrames;
    Game().race.endFrames = 0;
    Race_EstimateTimes(game);
    if (game.gameMode & GameMode::Battle) Battle_Settle(game);
    if (Race_IsCup(game)) countCupPoints(game);
    RaceResult_KeepCup(game);
    Records_OnRaceFinish();
    RaceClock_OnFinish();
}

static void loseRelicRace(GameState& game) {    // gives a time that wins no relic
    constexpr i32 Bonus = 11 * TicksPerSecond;  // added to the target time, which may exceed LongestRaceTime on a custom track
    Race_EndForDriver(*game.drivers[0]);
    // Written after Race_EndForDriver has finalized the stats. The kart now counts as Finished, so
    // Race_EstimateTimes leaves this time alone.
    game.drivers[0]->raceTime = std::max(LongestRaceTime, ApRelic_TargetTime(0) + Bonus);
    Race_EndWhenPlayersAreIn(game);
}

// With eight karts and the first player in place 2, that kart goes to place 7 and those in 3 to 7
// move up to 2 to 6. The order is set before Race_End, which gives points by it; the later
// Race_EndForDriver calls keep the ranks because RaceOver is set.
static void comeInLast(GameState& game) {
    Driver* order[std::extent_v<decltype(GameState::drivers)> + 1];  // one more: driversByRank of a damaged quick state may lack the first player
    i32 count = 0;
    for (const Ptr<Driver> driver : game.driversByRank)
        if (driver && driver != game.drivers[0]) order[count++] = driver;
    order[count++] = game.drivers[0];
    std::copy_n(order, std::min<std::size_t>(std::size_t(count), std::size(game.driversByRank)), std::begin(game.driversByRank));
    for (i32 place = 0; place < count; ++place) order[place]->rank = i16(place);
    Race_End(game);
    for (i32 place = 0; place < count; ++place) Race_EndForDriver(*order[place]);
}

void Race_Lose(GameState& game) {
    if (!game.drivers[0] || (game.gameMode & GameMode::RaceOver)) return;
    if (Race_IsCrystalChallenge(game)) return Race_EndForAll(game);
    if (Race_IsRelicRace(game))
        loseRelicRace(game);
    else
        comeInLast(game);
}

void Race_StepResults(GameState& game) {
    constexpr i32 HitsStand = 30;      // in a battle, endCountdown waits at this value for the players to close their panels
    constexpr i32 TrialStands = 1018;  // in 1/30 s; the results of a time trial close after this time, even if no button is pressed
    const bool isBattle = game.gameMode & GameMode::Battle;
    // Race_End zeroes endFrames, so this holds on the first call after it.
    if (++Game().race.endFrames == 1 && isBattle) Battle_Remark(game);
    if (game.modelSetKind == ModelSetKind::TimeTrial && Game().race.endFrames > frames(TrialStands) && Globals().loadStep == LoadStep::None)
        RaceResult_Continue(game);
    if (game.race.endCountdown <= (isBattle ? HitsStand : 0)) return;
    // Outside arcade mode, 150 steps take 150 frames, or 300 in fps60Mode, where just the odd
    // frames count.
    if (game.gameMode & GameMode::Arcade)
        game.race.endCountdown = 0;
    else if (!fps60Mode || (Globals().frameCounter & 1))
        --game.race.endCountdown;
}

void Race_HideResults(GameState& game) { game.race.endCountdown = 0; }
