// When a race ends, and how long the results stay.
#pragma once
#include "core/types.h"

struct GameState;

bool Race_IsRunning(const GameState& game);  // true from the start lights to the end of a race or battle; false during a pause

// ends the race when all players have finished; of several players without computer karts, the last one needn't finish; call when places are known
void Race_EndWhenPlayersAreIn(GameState& game);
// ends a timed battle when time is up, and a crystal challenge also when all crystals are found; call once a frame
void Race_EndWithClock(GameState& game);
void Race_EndForAll(GameState& game);  // ends the race and marks all karts as finished
void Race_End(GameState& game);
void Race_Lose(GameState& game);  // lets the first player come in last or fail, for received deaths

void Race_StepResults(GameState& game);  // call once a frame after the end of the race
void Race_HideResults(GameState& game);
