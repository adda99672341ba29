// Race times in ticks, and as minutes, seconds and hundredths.
#pragma once
#include "core/types.h"

struct Driver;

inline constexpr i32 TicksPerSecond = 960;
inline constexpr i32 CountdownOver = -TicksPerSecond;                  // GameState::startCountdown counts down to this value; the race starts at 0
inline constexpr i32 LongestRaceTime = 599 * TicksPerSecond;           // for best times: empty entries and lost races have it
inline constexpr i32 LongestShownTime = 10 * 60 * TicksPerSecond - 1;  // 9:59:99

struct TimeParts {
    u16 minutes;
    u8 seconds, hundredths;
};
TimeParts Time_Split(i32 ticks);
const char* Time_FormatRaceTime(i32 ticks);  // like "1:23:45"; valid until the next call
i32 Time_Counted(const Driver& driver);      // race time in ticks; ten seconds less if the driver has broken all time crates
