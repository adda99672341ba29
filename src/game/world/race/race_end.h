// When a race ends, and how long the results stay. For the winner and the prizes see race_result.h.
#pragma once
#include "core/types.h"

struct GameState;

bool Race_IsRunning(const GameState& game);  // true from the start lights to the end of a race or battle; false during a pause

// These functions end the race. The results follow.
void Race_EndWhenPlayersAreIn(GameState& game);  // once all players have finished; if several race without AI karts, all but one. Call when places are known
// ends a timed battle when time is up, and a crystal challenge also when all crystals are found; call once a frame
void Race_EndWithClock(GameState& game);
void Race_EndForAll(GameState& game);  // marks all karts as finished, for example when a battle is decided or time is up
void Race_End(GameState& game);
void Race_Lose(GameState& game);  // lets the first player come in last, or fail in a relic race or crystal challenge; for received deaths

// The results stay until a player presses a button, those of a time trial for 34 seconds at most.
void Race_StepResults(GameState& game);  // call once a frame after the end of the race
void Race_HideResults(GameState& game);
