// The four lights that count down to the start of a race.
#pragma once

struct GameState;

void Hud_DrawStartLights(const GameState& game);
