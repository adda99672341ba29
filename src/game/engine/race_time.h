// Race times (960 ticks a second, shown as minutes, seconds and hundredths) and the order of players.
#pragma once
#include "core/types.h"

struct Driver;

inline constexpr i32 TicksPerSecond = 960;
inline constexpr i32 CountdownOver = -TicksPerSecond;                  // GameState::startCountdown stops there
inline constexpr i32 LongestShownTime = 10 * 60 * TicksPerSecond - 1;  // 9:59:99

const char* Time_FormatRaceTime(i32 ticks);  // "1:23:45", until the next call
i32 Race_CountedTime(const Driver& driver);  // his race time; ten seconds less for who has broken all time crates

// Lap times of eight drivers; the digits of the first two and their first seven times are kept ready for drawing.
void Hud_SetTimeDigits(i32 index, i32 ticks, i32 driver);
i32 Hud_GetTime(i32 index, i32 driver);  // 0 outside the table
