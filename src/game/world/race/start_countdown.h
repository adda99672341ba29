// The countdown to the start of a race. draw/start_lights.h shows it.
#pragma once

struct GameState;

void Race_ResetStartState(GameState& game, bool restart);  // puts all karts on their start positions and sets the countdown; restart: running sounds go on
void Race_CountDown(GameState& game);                      // call once a frame; the countdown runs on for a second after the start
