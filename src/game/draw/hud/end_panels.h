// The panels after a race, by its kind.
#pragma once
#include "core/types.h"

struct GameState;

void RaceEnd_DrawPanel(GameState& game);
bool RaceEnd_ShowsReward(const GameState& game);              // its lines stand in the lower part of the picture
void RaceEnd_OfferToContinue(GameState& game, i32 x, i32 y);  // every panel ends with it
void EndOfRace_RunResults(GameState& game);                   // arcade and adventure
void ApHud_DrawRaceProgress(GameState& game);                 // relic races
void TimeTrial_DrawResults(GameState& game);
void RaceEnd_DrawStandings(GameState& game);  // battles, and all that the others don't show
