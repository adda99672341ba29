// Who has won a race, and what comes next.
#pragma once
#include "core/types.h"

struct GameState;

bool RaceResult_IsWon(const GameState& game);  // true: the first player has reached the race's goal; in a gem cup only after the last race

// Leaves the results: gives the prize, if there is one, and loads the next level or opens a menu.
void RaceResult_Continue(GameState& game);  // later calls in the same race do nothing
bool RaceResult_IsLeft();                   // true: the results of this race are closed
bool Race_EndsCup(const GameState& game);
i32 Race_CupLeader(const GameState& game);  // seat of the leader
// 0 for the leader; with equal points players come before computer karts, then the last race decides
i32 Race_CupPlace(const GameState& game, i32 seat);

// Saves a won arcade cup; call at the end of every race.
void RaceResult_KeepCup(const GameState& game);
