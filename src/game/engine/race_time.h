// Race times: 960 ticks a second, shown as minutes, seconds and hundredths.
#pragma once
#include "core/types.h"

struct Driver;

inline constexpr i32 TicksPerSecond = 960;
inline constexpr i32 CountdownOver = -TicksPerSecond;                  // GameState::startCountdown stops there
inline constexpr i32 LongestShownTime = 10 * 60 * TicksPerSecond - 1;  // 9:59:99

struct TimeParts {
    u16 minutes;
    u8 seconds, hundredths;
};
TimeParts Time_Split(i32 ticks);
const char* Time_FormatRaceTime(i32 ticks);  // "1:23:45", until the next call
i32 Time_Counted(const Driver& driver);      // his race time; ten seconds less for who has broken all time crates
