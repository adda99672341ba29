// Short tests of the present race, mostly for its kind.
#pragma once
#include "core/ids/game_mode.h"
#include "game/engine/driver.h"
#include "game/engine/game_state.h"

inline bool Race_IsArcadeCup(const GameState& game) { return game.gameMode2 & ids::GameMode2::ArcadeCup; }
inline bool Race_IsGemCup(const GameState& game) { return game.gameMode & ids::GameMode::Cup; }
inline bool Race_IsFifthCup(const GameState& game) { return Race_IsGemCup(game) && game.cupId == 4; }
inline bool Race_IsCup(const GameState& game) { return Race_IsArcadeCup(game) || Race_IsGemCup(game); }
inline bool Race_IsCrystalChallenge(const GameState& game) { return game.gameMode & ids::GameMode::Crystal; }
// A race with the relic bit and one of the Others bits doesn't count as a relic race.
inline bool Race_IsRelicRace(const GameState& game) {
    constexpr u32 Others = ids::GameMode::Crystal | ids::GameMode::TimeTrial | ids::GameMode::Arcade;
    return (game.gameMode & ids::GameMode::Relic) && !(game.gameMode & Others);
}
// A crystalCount of 0 gives false, so a level without crystals isn't won at once. Otherwise
// drivers[0] is read and must not be null, which Race_EndWithClock checks first.
inline bool Race_HasAllCrystals(const GameState& game) { return game.race.crystalCount && game.drivers[0]->crystals >= game.race.crystalCount; }
