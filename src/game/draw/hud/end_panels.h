// The results after a race.
#pragma once
#include "core/types.h"

struct GameState;

void RaceEnd_DrawPanel(GameState& game);
bool RaceEnd_ShowsReward(const GameState& game);              // true: the message feed has to wait, since the results may show a prize in its place
void RaceEnd_OfferToContinue(GameState& game, i32 x, i32 y);  // draws CONTINUE, and leaves the results when the player confirms
void EndOfRace_RunResults(GameState& game);                   // results of arcade and adventure races
void ApHud_DrawRaceProgress(GameState& game);                 // results of relic races
void TimeTrial_DrawResults(GameState& game);
void RaceEnd_DrawStandings(GameState& game);  // a table of the racers in order, for battles and all races without results of their own
