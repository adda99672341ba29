// The score of a battle, and remarks about its players.
#pragma once

struct Driver;
struct GameState;

void Battle_Begin(GameState& game);                      // call after the karts were placed, since that changes Driver::rank, too
void Battle_ScoreHit(Driver* attacker, Driver* victim);  // may end the battle
void Battle_Settle(GameState& game);                     // at the end: adds the places of the teams still in play to BattleState::standings
void Battle_Remark(GameState& game);                     // gives each player who stood out in something a remark, for example "MASTER OF BOMBS"
bool Battle_IsOut(const Driver& driver);                 // true: the driver has lost the last life; always false in battles without lives

// also true if both are the same driver; always false outside of battles
bool Battle_AreTeamMates(const Driver& a, const Driver& b);
