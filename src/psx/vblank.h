// The console's vertical blanks, 59.8 a second: the clock of the game. All game time is counted in blanks and never read from the
// host's clock, so a replay waits exactly as the recording did, and without waiting the game runs as fast as the machine can.
#pragma once
#include "core/types.h"

inline constexpr i64 LinesPerBlank = 263;

i32 VSync_Wait(i32 mode);  // below 0 not at all, 0 for the next blank, else for so many; returns how many there ever were
i64 VBlank_Lines();        // the console's horizontal blanks: 263 more at each vertical one
i32 VBlank_CatchUp();      // runs those whose time has passed, at most 8; a longer delay is dropped

using VBlankCallback = void (*)();
VBlankCallback VBlank_SetCallback(VBlankCallback callback);  // returns the old one
i32 FramePacer_SetRatio(i32 divisor, i32 multiplier);        // slower or faster than the console; answers the divisor in use
double Clock_MillisecondsNow();

// How many blanks each wait of a game frame took. The replays keep one list a frame.
enum class BlankLogMode { Off, Record = 2, Play = 3 };
struct BlankLog {
    BlankLogMode mode;
    bool pacing;  // the game's own waits, not those of menus outside the recording
    u16 counts[64];
    i32 index, length;
    u32 total;  // blanks of the frame
    bool ranShort, overflowed;
};
extern BlankLog g_blankLog;
i32 ReplayVsync_Take(i32 wanted, i32* out);  // 1 when the recording tells
i32 ReplayVsync_Record(i32 count);
