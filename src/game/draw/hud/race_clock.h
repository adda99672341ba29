// Draws race times, lap times and the time that is left.
#pragma once
#include "core/types.h"

struct Driver;
struct GameState;

namespace ClockFlag {
inline constexpr u32 Compact = 1;    // as on the panels after a race: the label to the left of the total, and the lap times above
inline constexpr u32 NoTarget = 2;   // without the target time of a relic race
inline constexpr u32 Blink = 4;      // the total blinks
inline constexpr u32 BlinkLap1 = 8;  // BlinkLap1 << 1 and << 2: second and third lap
}  // namespace ClockFlag

void Hud_DrawRaceTime(i32 x, i32 y, u32 flags, const Driver& racer);
void Hud_DrawSmallTime(i32 x, i32 y, const Driver& racer);  // only the total, for small views
i32 Hud_TimeLabelWidth();                                   // width of a time with one digit of minutes, in the big font
// from seven laps on, minutes have two digits. Copy the text: the next call of this function or of `Time_FormatRaceTime` may overwrite it
const char* Hud_FormatTime(i32 ticks, i32 laps);

// for a clock at `y`: returns the y below the lap times of an adventure race; outside an adventure, `y` itself. Not for relic races
i32 Hud_LapRowsEnd(const GameState& game, i32 y);
void Hud_DrawTimeLeft(i32 x, i32 y, i32 font);  // the time that is left; nothing in a race without a time limit
