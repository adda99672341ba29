// The display over the picture of a race or a hub.
#pragma once

struct GameState;

void Hud_DrawFrame(GameState& game);          // call in each frame
void RaceHud_Begin(GameState& game);          // empties HudBlock and creates the 3D icons that the display needs
void RaceHud_Dispatch(GameState& game);       // draws what the present state of the race needs: title card, race or results
void RaceHud_DrawMain(GameState& game);       // the display during a race, for all players; crystal challenges have a display of their own
bool HubName_IsShown(const GameState& game);  // true in the first three seconds of a hub, unless the mask gives a hint
