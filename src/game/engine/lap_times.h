// The lap times of the running race, for eight drivers.
#pragma once
#include "core/types.h"

void LapTimes_Set(i32 lap, i32 ticks, i32 driver);  // does nothing outside the table
i32 LapTimes_Get(i32 lap, i32 driver);              // 0 outside the table
