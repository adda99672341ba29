// The lap times of the running race.
#pragma once
#include "core/types.h"

void LapTimes_Set(i32 lap, i32 ticks, i32 driver);  // lap: 0 to 9, driver: 0 to 7; does nothing for other numbers
i32 LapTimes_Get(i32 lap, i32 driver);              // 0: there is no such lap or driver, or the lap isn't finished
