/*
 * Supplies fallback timers, the seating of characters and the count of adventure attempts; the
 * last two change the shared globals.
 */
#include "game/engine/race_defaults.h"

#include "core/ids/game_mode.h"
#include "game/asks/custom_tracks.h"
#include "game/engine/game_globals.h"

#include <algorithm>
#include <iterator>

using namespace ids;

i32 Race_DefaultTimer(i32 mode, i32 players) {
    switch (mode) {
    case 5:
    case 12: return players < 3 ? 3000 : 2500;
    case 8: return 6000;
    case 9: return 2500;
    case 39: return 16;
    case 40: return 24000;
    default: return 3000;
    }
}

// 384000 ticks are 400 seconds of 960 ticks. 100 units give 3840 ticks each, and 0 units count as
// 1.
i32 Time_PerUnit(i32 units) { return 384000 / (units ? units : 1); }

void Driver_SetDefaultOrder(i32 character) {
    auto& seats = Globals().characterIds;
    seats[0] = i16(character);
    i16 next = 0;
    for (auto* seat = std::begin(seats) + 1; seat != std::end(seats); ++seat, ++next) {
        // Skips the character already in the first seat: character 2 gives 2, 0, 1, 3, 4 and so
        // on.
        if (next == character) ++next;
        *seat = next;
    }
}

void Level_CountAttempt() {
    constexpr u8 MostAttempts = 10;
    const GameState& game = Game();
    constexpr u32 Others = GameMode::Cup | GameMode::Relic | GameMode::Hub | GameMode::Cutscene | GameMode::MenuScene;
    if (!(game.gameMode & GameMode::Adventure) || (game.gameMode & Others)) return;
    auto& counters = Globals().attemptCounters;
    // Boss races are counted under the boss's number, in the same array as the tracks.
    const i32 track = game.gameMode & GameMode::BossRace ? game.bossId : CustomTrack_LevelIdOrCustom();
    if (track >= 0 && track < i32(std::size(counters)) && counters[track] < MostAttempts) ++counters[track];
}
