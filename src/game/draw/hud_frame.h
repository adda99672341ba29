// What lies over the race: counters, map, item, texts.
#pragma once

struct GameState;

void Hud_DrawFrame(GameState& game);
