// When a race ends, and how long the results stay. For the winner and the prizes see race_result.h.
#pragma once
#include "core/types.h"

struct GameState;

bool Race_IsRunning(const GameState& game);  // true from the start lights to the end of a race or battle; false during a pause

// These functions end the race: they count the points of battles and cups, keep the records and show the results.
void Race_EndWhenPlayersAreIn(GameState& game);  // once all players have finished (without AI karts: all but one of several); call when places are known
void Race_EndWithClock(GameState& game);         // once time is up or all crystals are found; call last in a frame, since results begin with the next frame
void Race_EndForAll(GameState& game);            // marks all karts as finished, for example when a battle is decided or time is up
void Race_End(GameState& game);
void Race_Lose(GameState& game);  // the first player loses: last place, or a failed attempt

// The results stay until a player presses a button, those of a time trial for 34 seconds at most.
void Race_StepResults(GameState& game);  // once a frame
void Race_HideResults(GameState& game);
