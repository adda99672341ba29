// What a race starts with when nobody has chosen.
#pragma once
#include "core/types.h"

i32 Race_DefaultTimer(i32 mode, i32 players);
i32 Time_PerUnit(i32 units);                 // of 400 seconds
void Driver_SetDefaultOrder(i32 character);  // in the first seat, the other standard racers behind it
void Level_CountAttempt();                   // of the adventure: how often a track was tried, up to ten times
