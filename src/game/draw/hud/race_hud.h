// The display over a race or a hub.
#pragma once

struct GameState;

void Hud_DrawFrame(GameState& game);          // draws the whole display
void RaceHud_Begin(GameState& game);          // at every start of a race, also after a restart
void RaceHud_Dispatch(GameState& game);       // once a frame; chooses the parts for the present state of the race
void RaceHud_DrawMain(GameState& game);       // display of every player
bool HubName_IsShown(const GameState& game);  // the name of a hub, in the first seconds after the player has arrived there
