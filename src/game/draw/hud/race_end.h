// The panels after a race, by its kind. Each ends with a way out.
#pragma once

struct GameState;

void RaceEnd_DrawPanel(GameState& game);
void EndOfRace_RunResults(GameState& game);    // arcade and adventure
void ApHud_DrawRaceProgress(GameState& game);  // relic races
void TimeTrial_DrawResults(GameState& game);
void RaceEnd_DrawStandings(GameState& game);  // battles, and all that the others don't show
