// The countdown to the start of a race.
#pragma once

struct GameState;

void Race_ResetStartState(GameState& game, bool restart);  // restart: running sounds go on
void Race_CountDown(GameState& game);                      // call once a frame; the countdown runs on for a second after the start
