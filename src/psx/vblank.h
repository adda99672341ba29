// The console's vertical blanks, 59.8 a second: the clock of the game.
#pragma once
#include "core/types.h"
#include <optional>

inline constexpr i64 LinesPerBlank = 263;
inline constexpr double BlankMilliseconds = 897619 * 1000.0 / 53693175;

i32 VSync_Wait(i32 mode);  // `mode`: below 0 no wait, 0 one blank unless one was overdue, above 0 that many blanks. Returns the number of blanks so far.
i64 VBlank_Lines();        // lines of the console's picture since the program's start
// Runs the blanks whose time has passed, at most 8, and returns their number. None run after a longer delay, at a changed speed (`FramePacer_SetRatio`), in a
// developer's fast run, or between two frames of a recording or replay.
i32 VBlank_CatchUp();

// Milliseconds until the next blank, below 0 if it is overdue. None where blanks don't follow the clock alone: in fast, recorded and replayed runs, and at a
// changed speed.
std::optional<double> VBlank_TimeLeft();

using VBlankCallback = void (*)();
VBlankCallback VBlank_SetCallback(VBlankCallback callback);
i32 FramePacer_SetRatio(i32 divisor, i32 multiplier);  // the game runs at divisor / multiplier times the console's speed; returns the divisor in use
double Clock_MillisecondsNow();

// How many blanks each wait within one frame took, for replays.
enum class BlankLogMode { Off, Record = 2, Play = 3 };
struct BlankLog {
    BlankLogMode mode;
    bool pacing;  // true for waits within a frame, which a replay repeats; false between two frames
    u16 counts[64];
    i32 index, length;
    u32 total;  // blanks of the frame's recorded waits together
    bool ranShort, overflowed;
};
extern BlankLog g_blankLog;
// 1: a replay decides, and `out` gets the number of blanks to wait; 0: no replay plays, or the wait lies between two frames
i32 ReplayVsync_Take(i32 wanted, i32* out);
i32 ReplayVsync_Record(i32 count);
