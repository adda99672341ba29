// What lies over a race, by what runs in it.
#pragma once

struct GameState;

void Hud_DrawFrame(GameState& game);     // all of it
void RaceHud_Begin(GameState& game);     // at every start of a race, restarts included
void RaceHud_Dispatch(GameState& game);  // once a frame
void RaceHud_DrawMain(GameState& game);  // every player's display
