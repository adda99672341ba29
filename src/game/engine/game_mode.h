// What kind of race the mode bits of GameState ask for.
#pragma once
#include "core/types.h"

i32 GameMode_Classify(u32 gameMode, u32 gameMode2, i32 players);  // ModeKind under which a custom track may run
i32 GameMode_ClassifyCurrent();
i32 GameMode_SingleRaceKind();                 // the same for a race that stands by itself: arcade or time trial, else none
bool Game_IsPlainRaceMode();                   // the fast speed class, and nothing else
bool Game_IsTimeTrialRace();                   // the same for a time trial
void LoadTrace_FormatStart(char (&out)[160]);  // a line for the log of the load that begins
