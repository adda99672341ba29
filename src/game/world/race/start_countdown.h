// The countdown to the start of a race. draw/start_lights.h shows it; computer karts and the clocks wait for its end.
#pragma once

struct GameState;

void Race_ResetStartState(GameState& game, bool restart);  // karts to their places, and the countdown begins anew
void Race_CountDown(GameState& game);                      // once a frame, on to one second after the start
