// The results after a race, which depend on its kind.
#pragma once
#include "core/types.h"

struct GameState;

void RaceEnd_DrawPanel(GameState& game);
bool RaceEnd_ShowsReward(const GameState& game);              // true: the results show a prize where the message feed would be, so the feed has to wait
void RaceEnd_OfferToContinue(GameState& game, i32 x, i32 y);  // draws CONTINUE, and leaves the results when the player confirms
void EndOfRace_RunResults(GameState& game);                   // results of arcade and adventure races: times, prize, and a cup's table
void ApHud_DrawRaceProgress(GameState& game);                 // results of relic races: times, relic, and the items of its checks
void TimeTrial_DrawResults(GameState& game);
void RaceEnd_DrawStandings(GameState& game);  // a table of the racers in order, for battles and all races without results of their own
