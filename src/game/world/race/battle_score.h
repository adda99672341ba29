// The score of a battle: points, lives and teams, and the remarks for players who stood out.
#pragma once

struct Driver;
struct GameState;

void Battle_Begin(GameState& game);                      // call when the drivers are in place
void Battle_ScoreHit(Driver* attacker, Driver* victim);  // may end the battle
void Battle_Settle(GameState& game);                     // at the end: counts a place for each team that is still in play
void Battle_Remark(GameState& game);                     // gives each player who stood out in something a remark, for example "MASTER OF BOMBS"
bool Battle_IsOut(const Driver& driver);                 // true: the driver has lost the last life
