// Notices when a race of the adventure is over for the player, and calls `raceEnd` of all features.
#include "ap/runtime/features.h"

#include "ap/runtime/race_rules.h"
#include "core/ids/game_mode.h"
#include "core/log.h"
#include "game/engine/driver.h"
#include "game/engine/game_globals.h"

using namespace ids;

static bool s_wasIn;  // true: the race was already over for the player in the last frame, so its end is no news

static RaceKind kindOf(const GameState& game) {
    if (game.gameMode & GameMode::BossRace) return RaceKind::Boss;
    if (game.gameMode & GameMode::Relic) return RaceKind::Relic;
    if (game.gameMode & GameMode::Crystal) return RaceKind::Crystal;
    return game.gameMode2 & GameMode2::TokenRace ? RaceKind::Token : RaceKind::Trophy;
}

static bool isPlayerIn(const GameState& game) {
    const Driver* const player = game.drivers[0];
    return player && (game.gameMode & GameMode::Adventure) && !(game.gameMode & GameMode::Hub) && Race_IsOverFor(*player);
}

static void watch(GameState& game) {
    static constexpr const char* Names[] = {"unknown", "trophy", "boss", "relic", "crystal", "token"};
    const bool isIn = isPlayerIn(game);
    const i32 load = Globals().loadStep;
    if (isIn && !s_wasIn && load == LoadStep::None) {
        const FinishedRace race = {ApRace_ReportedLevel(game), game.drivers[0]->rank + 1, kindOf(game)};
        ApLog_Print("[AP RACE] track=%d final_place=%d race_type=%s (t=%u adv=1 load=%d)\n", race.track, race.place, Names[int(race.kind)], game.frameCount,
                    load);
        Features_OnRaceEnd(race);
    }
    s_wasIn = isIn;
}

// The restored race may have ended before the state was saved.
extern const ApFeature ApRaceWatch{.frame = watch, .stateRestored = [](GameState& game) { s_wasIn = isPlayerIn(game); }};
