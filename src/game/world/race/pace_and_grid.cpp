/*
 * Prepares computer karts and the grid before a race. paceFactor() reduces mode, difficulty,
 * cheats and cup progress to one number, in which 0 stands for easy and 240 for hard. setPace()
 * uses it to mix the two ordinary chase tables, and setGrid() fills GameState::race.gridSlots by
 * seat. The random state must be seeded before the grid is drawn.
 */
#include "game/world/race/pace_and_grid.h"

#include "core/ids/character.h"
#include "core/ids/game_mode.h"
#include "game/asks/race_field.h"
#include "game/engine/game_globals.h"
#include "game/engine/race_entry.h"
#include "game/engine/random.h"
#include "game/world/race/race_kind.h"
#include "game/world/race/recording_identity.h"

#include <algorithm>

using namespace ids;

namespace {
constexpr i32 Seats = 8, HardPace = 240, AdventurePace = 160;

constexpr ChaseTable Ordinary = {{640, 768, 3840, 5888, 7936, 9984, 12032, 16128}, 1300, -1100, 200, -4000, -1500, -400};
constexpr ChaseTable OrdinaryHard = {{640, 768, 3840, 5888, 7936, 9984, 12032, 16128}, 1300, -700, 200, -6000, -5500, -4500};
constexpr ChaseTable First = {{-2048, -1024, -768, 1920, 3840, 6388, 8936, 12032}, 3400, 1200, -500, -6000, -2000, -1000};

constexpr i32 EasyWait = 1200;  // largest extra slowdown below MEDIUM for computer karts that are too far ahead

constexpr i32 Easy = 80, Medium = 160, Hard = 240, SuperHard = 320, UltraHard = 640;  // values of the options for difficulty
// Maps easy to 0, medium to 120, hard to 240, super hard to 360 and ultra hard to 840.
i32 paceOf(i32 difficulty) { return (difficulty - Easy) * HardPace / (Hard - Easy); }

// A wanted difficulty above 0 replaces the progress. Otherwise 16 trophies reach the pace of hard.
i32 adventurePace(const GameState& game) {
    constexpr i32 PerTrophy = 15;
    const i32 wanted = ApRace_WantedDifficulty();
    return wanted > 0 ? paceOf(wanted) : PerTrophy * game.completion.trophies;
}

i32 paceFactor(const GameState& game) {
    constexpr i32 PerCupRace = 20;
    i32 factor = ApRace_WantedDifficulty();
    if (game.gameMode & GameMode::BossRace)
        factor = HardPace;
    else if (game.gameMode & GameMode::Adventure)
        factor = adventurePace(game);
    else if (game.gameMode & GameMode::Arcade)
        // the harder setting decides: the one for computer karts, or the difficulty chosen in the menu
        factor = paceOf(std::max<i32>(factor, game.difficulty));
    // Cheats can only raise the pace, never lower it.
    if (game.gameMode2 & GameMode2::CheatAdventureAi) factor = std::max(factor, AdventurePace);
    if (game.gameMode2 & GameMode2::CheatSuperHard) factor = std::max(factor, paceOf(SuperHard));
    // Later races of a cup get harder, up to hard: a pace of 120 becomes 160 in the third race,
    // where the index is 2. Paces of 240 and more are left out, since the limit would lower them.
    if (Race_IsCup(game) && factor < HardPace) factor = std::min(factor + PerCupRace * game.cupRaceIndex, HardPace);
    // Difficulties below easy give a negative pace, which becomes 0 here.
    return std::clamp(factor, 0, paceOf(UltraHard));
}

// Goes on beyond `hard` for factors above 240: from -1100 to -700, a factor of 120 gives -900 and
// 480 gives -300.
i16 between(i16 easy, i16 hard, i32 factor) { return i16(easy + (hard - easy) * factor / HardPace); }

void setPace(RunningRace& race, i32 factor) {
    ChaseTable& chase = Robot_RaceChase().table[0];
    // The copy also supplies the values that aren't mixed below.
    chase = Ordinary;
    const auto set = [&chase](i16 ChaseTable::*value, i32 at) { chase.*value = between(Ordinary.*value, OrdinaryHard.*value, at); };
    for (const auto speed : {&ChaseTable::catchUp, &ChaseTable::slowDown, &ChaseTable::lastLapCatchUp}) set(speed, factor);
    const i32 farthest = std::min(factor, paceOf(SuperHard));  // with larger gaps a player wouldn't see the other karts
    for (const auto gap : {&ChaseTable::firstLapGap, &ChaseTable::lapGap, &ChaseTable::lastLapGap}) set(gap, farthest);
    // At a pace of 60, half of the way to medium is missing, so half of EasyWait, 600, is
    // subtracted. From medium on it is 0.
    const i32 belowMedium = std::max(paceOf(Medium) - factor, 0);
    chase.slowDown = i16(std::min(chase.slowDown - EasyWait * belowMedium / paceOf(Medium), 0));  // above 0, karts that are ahead would speed up
    Robot_RaceChase().table[1] = First;
    race.chaseTables[0] = &Robot_RaceChase().table[0];
    race.chaseTables[1] = &Robot_RaceChase().table[1];
}

// The grid slot of each seat, players first. A single player starts from slot 4, and in a boss
// race from slot 1 behind the boss.
struct Grid {
    u8 slot[Seats];
};
constexpr Grid OnePlayer = {{4, 0, 1, 2, 3, 5, 6, 7}};
constexpr Grid TwoPlayers = {{6, 7, 0, 1, 2, 3, 4, 5}};
constexpr Grid InOrder = {{0, 1, 2, 3, 4, 5, 6, 7}};
constexpr Grid Boss = {{1, 0, 2, 3, 4, 5, 6, 7}};

const Grid& gridFor(const GameState& game) {
    if (game.gameMode & GameMode::BossRace) return Boss;
    if (game.playerCount > 2 || (game.gameMode & (GameMode::TimeTrial | GameMode::Relic | GameMode::Crystal | GameMode::Battle))) return InOrder;
    return game.playerCount == 2 ? TwoPlayers : OnePlayer;
}

// Compares addresses, so gridFor() must return the tables themselves, not copies.
bool robotsShuffle(const GameState& game) { return !Race_IsFifthCup(game) && game.playerCount <= 2 && &gridFor(game) != &Boss && &gridFor(game) != &InOrder; }

// Renumbers the slots in use from 0 and keeps their order: 4, 0, 1, 2 become 3, 0, 1, 2.
void closeGaps(u8 (&slots)[Seats], i32 drivers) {
    u8 order[Seats];
    std::copy_n(slots, drivers, order);
    std::sort(order, order + drivers);
    for (i32 seat = 0; seat < drivers; ++seat) slots[seat] = u8(std::find(order, order + drivers, slots[seat]) - order);
}

// The first two robots may only swap with each other, so they keep the two front slots. The others
// are rotated among themselves: with one player, five robots move on by 0 to 4 seats.
void shuffleRobots(u8 (&slots)[Seats], i32 players) {
    const u32 swap = GameRng_Step(Globals().menuRngState), turn = GameRng_Step(Globals().menuRngState);
    u8* const first = slots + players;
    const i32 others = Seats - players - 2;
    if (swap & 1) std::swap(first[0], first[1]);
    std::rotate(first + 2, first + 2 + turn % u32(others), first + 2 + others);
}

void setGrid(GameState& game) {
    u8(&slots)[Seats] = game.race.gridSlots;
    std::copy_n(gridFor(game).slot, Seats, slots);
    const i32 drawn = Race_EntryState().rosterCount, drivers = game.playerCount + drawn;
    // Shuffles all eight seats before the gaps close, since the rotation counts on a full grid.
    if (robotsShuffle(game)) shuffleRobots(slots, game.playerCount);
    // A negative roster count means that no number was drawn.
    if (drawn >= 0 && drivers < Seats) closeGaps(slots, drivers);
}
}  // namespace

void Race_SetupPaceAndGrid(GameState& game) {
    constexpr u32 MenuSeed[2] = {0x30215400, 0x493583FE};
    GameGlobals& g = Globals();
    setPace(game.race, paceFactor(game));
    if (!g.menuRngState[0] && !g.menuRngState[1]) std::copy_n(MenuSeed, 2, g.menuRngState);
    // Runs before setGrid() draws from menuRngState, while the state is still the one from which
    // the grid will follow.
    Race_ComputeRecordingIdentity(game);
    setGrid(game);
}
