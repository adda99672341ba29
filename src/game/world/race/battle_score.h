// Points, lives and teams of a battle.
#pragma once

struct Driver;
struct GameState;

void Battle_Begin(GameState& game);                      // with the drivers on their places
void Battle_ScoreHit(Driver* attacker, Driver* victim);  // may end the battle
void Battle_Settle(GameState& game);                     // counts which place each team came to
void Battle_Remark(GameState& game);                     // gives who was outstanding at something a word about it
bool Battle_IsOut(const Driver& driver);                 // has lost its last life
