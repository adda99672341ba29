/*
 * Sets the start state of a race and counts down to its start. Race_ResetStartState sets the flags
 * and the time, and Race_CountDown takes the frame's ticks off once the intro flag is gone.
 */
#include "game/world/race/start_countdown.h"

#include "core/ids/game_mode.h"
#include "game/engine/game_state.h"
#include "game/engine/race_time.h"
#include "game/engine/sound/sound.h"
#include "game/world/kart/kart_spawn.h"

#include <algorithm>

using namespace ids;

static constexpr i32 StartTicks = 4 * TicksPerSecond;

void Race_ResetStartState(GameState& game, bool restart) {
    if (!restart) Sound_StopVoices(0, 0, 0);
    game.gameMode &= ~GameMode::RaceOver;
    const bool scene = game.gameMode & (GameMode::MenuScene | GameMode::Cutscene);
    // Menus and cutscenes have no start to wait for, so they lose the intro flag and begin with a
    // countdown of 0.
    game.gameMode = scene ? game.gameMode & ~GameMode::StartIntro : game.gameMode | GameMode::StartIntro;
    game.startCountdown = scene ? 0 : StartTicks;
    Kart_ResetAllSpawns(SpawnFlag::NewRace);
}

void Race_CountDown(GameState& game) {
    constexpr u32 Waits = GameMode::AnyPause | GameMode::StartIntro | GameMode::LoadPending;
    if (game.startCountdown <= CountdownOver || (game.gameMode & Waits)) return;
    // The lower limit catches a long frame that would overshoot the end.
    game.startCountdown = std::max(game.startCountdown - game.frameTicks, CountdownOver);
}
