// Times on the race display.
#pragma once
#include "core/types.h"

struct Driver;
struct GameState;

namespace ClockFlag {
inline constexpr u32 Compact = 1;    // the total alone, its label on the left
inline constexpr u32 NoTarget = 2;   // without the time that a relic race asks for
inline constexpr u32 Blink = 4;      // the total
inline constexpr u32 BlinkLap1 = 8;  // and BlinkLap1 << 1, << 2 for the second and the third lap
}  // namespace ClockFlag

void Hud_DrawRaceTime(i32 x, i32 y, u32 flags, const Driver& racer);
void Hud_DrawSmallTime(i32 x, i32 y, const Driver& racer);  // the total alone, for small views
i32 Hud_TimeLabelWidth();                                   // of the longest time in the big font
const char* Hud_FormatTime(i32 ticks, i32 laps);            // two digits of minutes for races of seven laps; until the next call

i32 Hud_LapRowsEnd(const GameState& game, i32 y);  // of the clock at y: below the rows of all laps
void Hud_DrawTimeLeft(i32 x, i32 y, i32 font);     // of a timed race
