// The four lights that count down to the start of a race.
#pragma once

struct GameState;

void StartLights_Draw(const GameState& game);
