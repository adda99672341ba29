// What a race that is over gives (race_end.h tells when it is). Here alone is decided who has won, what for, and what comes next.
// The race display reads it, and tells that the player has pressed CONTINUE.
#pragma once
#include "core/types.h"

struct GameState;

// Who has won, and what for.
bool RaceResult_IsWon(const GameState& game);               // by the first player
i32 RaceResult_RewardBit(const GameState& game);            // what winning this race gives, -1 nothing
i32 RaceResult_RelicCode(const GameState& game, i32 tier);  // of one of the three relics, where the race gives them
i32 RaceResult_PrizeModel(const GameState& game);           // and how it looks
struct RaceRewards {
    i32 codes[3], count = 0;
};
RaceRewards RaceResult_New(const GameState& game);  // what this race has won, without what he had won already. A relic brings the lesser ones along

// CONTINUE: he gets his reward, with the checks behind it, and then the podium, the hub, the next race of a cup, the same race again or a menu.
void RaceResult_Continue(GameState& game);  // once in a race
bool RaceResult_IsLeft();                   // it was pressed
bool Race_EndsCup(const GameState& game);   // the last race of a cup
