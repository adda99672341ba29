// What happens when a race ends, from first to last. Here alone is decided when it is over, who has won, what that gives and what comes next.
// The race display reads it, and tells that the player has pressed CONTINUE.
#pragma once
#include "core/types.h"

struct GameState;

bool Race_IsRunning(const GameState& game);  // the players drive: nothing stands still, loads or is over

// 1. It is over: the points of battles and cups are counted, records are kept, and the results come.
void Race_EndWhenPlayersAreIn(GameState& game);  // their last laps are done; when places are known
void Race_EndWithClock(GameState& game);         // time is up, or all crystals are found; last in a frame, so that the results begin with the next one
void Race_EndForAll(GameState& game);            // a battle is decided: whoever still drives has finished, too
void Race_End(GameState& game);
void Race_Lose(GameState& game);  // it is taken away from the first player: he comes in last, or his attempt has failed

// 2. The results stand, until a player has seen enough.
void Race_StepResults(GameState& game);  // once a frame
void Race_SkipResults(GameState& game);  // he doesn't wait for those who still drive
void Race_HideResults(GameState& game);

// 3. Who has won, and what for.
bool RaceResult_IsWon(const GameState& game);               // by the first player
i32 RaceResult_RewardBit(const GameState& game);            // what winning this race gives, -1 nothing
i32 RaceResult_RelicCode(const GameState& game, i32 tier);  // of one of the three relics, where the race gives them
i32 RaceResult_PrizeModel(const GameState& game);             // and how it looks
struct RaceRewards {
    i32 codes[3], count = 0;
};
RaceRewards RaceResult_New(const GameState& game);  // what this race has won, without what he had won already. A relic brings the lesser ones along

// 4. CONTINUE: he gets his reward, with the checks behind it, and then the podium, the hub, the next race of a cup, the same race again or a menu.
void RaceResult_Continue(GameState& game);  // once in a race
bool RaceResult_IsLeft();                   // it was pressed
bool Race_EndsCup(const GameState& game);   // the last race of a cup
