// When a race is over, and how long its results stand. Who has won and what that gives is told by race_result.h.
#pragma once
#include "core/types.h"

struct GameState;

bool Race_IsRunning(const GameState& game);  // the players drive: nothing stands still, loads or is over

// It is over: the points of battles and cups are counted, records are kept, and the results come.
void Race_EndWhenPlayersAreIn(GameState& game);  // their last laps are done; when places are known
void Race_EndWithClock(GameState& game);         // time is up, or all crystals are found; last in a frame, so that the results begin with the next one
void Race_EndForAll(GameState& game);            // a battle is decided: whoever still drives has finished, too
void Race_End(GameState& game);
void Race_Lose(GameState& game);  // it is taken away from the first player: he comes in last, or his attempt has failed

// The results stand, until a player has seen enough.
void Race_StepResults(GameState& game);  // once a frame
void Race_HideResults(GameState& game);
