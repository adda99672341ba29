// Who has won a race that is over, and what comes next. When it is over is told by race_end.h, what he gets by race_rewards.h.
// The race display reads it, and tells that the player has pressed CONTINUE.
#pragma once
#include "core/types.h"

struct GameState;

bool RaceResult_IsWon(const GameState& game);  // by the first player

// CONTINUE: he gets his reward, with the checks behind it, and then the podium, the hub, the next race of a cup, the same race again or a menu.
void RaceResult_Continue(GameState& game);           // once in a race
bool RaceResult_IsLeft();                            // it was pressed
bool Race_EndsCup(const GameState& game);            // the last race of a cup
i32 Race_CupLeader(const GameState& game);           // his seat
i32 Race_CupPlace(const GameState& game, i32 seat);  // from 0; of equal ones players are before computer karts, then the last race decides

// An arcade cup is kept as soon as it is won: the player may close the window over its last table.
void RaceResult_KeepCup(const GameState& game);
