// The kind of race that the mode bits describe.
#pragma once
#include "core/types.h"

i32 GameMode_Classify(u32 gameMode, u32 gameMode2, i32 players);  // returns a ModeKind; None: players can't choose a custom track for this mode
i32 GameMode_ClassifyCurrent();
i32 GameMode_SingleRaceKind();                 // ModeKind::None: no single race, for example a cup
bool Game_IsPlainRaceMode();                   // true: an arcade race, versus race or time trial in the 200CC class
bool Game_IsTimeTrialRace();                   // true: a time trial in the 200CC class
void LoadTrace_FormatStart(char (&out)[160]);  // text for the log about the load that begins
