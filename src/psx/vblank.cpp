/*
 * Paces the game by running blanks at the console's rate on the host's performance counter.
 * `VSync_Wait` first lets `VBlank_CatchUp` run overdue blanks, then sleeps and spins until each
 * further deadline; `runBlank` counts the blank, calls the callback and the audio, and moves the
 * deadline on. All of them share `pacer`. While a replay plays, the log in `g_blankLog` decides
 * the length of the waits within a frame, and a recording fills that log.
 */
#include "psx/vblank.h"
#include "core/dev_switches.h"
#include "core/perf.h"
#include "psx/spu/audio.h"

#include <SDL3/SDL_timer.h>
#include <algorithm>
#include <iterator>
#include <utility>

BlankLog g_blankLog;

namespace {
constexpr u64 ClocksPerBlank = 897619, ClocksPerSecond = 53693175;
// 263 lines * 3413 = 897,619 clocks, so `VBlank_Lines` and the deadlines advance at the same rate.
static_assert(ClocksPerBlank == LinesPerBlank * 3413);
constexpr i32 MostCatchUp = 8;
constexpr u64 SpinMicroseconds = 200;  // the end of a wait is spent in a loop, since sleeping isn't exact enough

// A `deadline` of 0 means that the clock hasn't started. `remainder` counts in units of 1 /
// (`divisor` * `ClocksPerSecond`) tick, so it loses its meaning when the divisor changes.
struct Pacer {
    u64 deadline, remainder;  // `deadline`: when the next blank is due, in ticks of the host's counter; `remainder`: the fraction of a tick
    i32 multiplier = 1, divisor = 1;
    i32 count;
    i64 lines;
    VBlankCallback callback;
} pacer;

u64 frequency() {
    static const u64 value = SDL_GetPerformanceFrequency();
    return value;
}

// Carries the fraction over, so rounding never adds up to drift. At 10,000,000 ticks a second and
// normal speed, a blank takes 167,175 ticks and leaves 33,469,375; the second blank brings that to
// 66,938,750, which exceeds 53,693,175 and gives one extra tick.
void advanceDeadline() {
    const u64 ticks = frequency() * ClocksPerBlank * u64(pacer.multiplier), whole = u64(pacer.divisor) * ClocksPerSecond;
    pacer.deadline += ticks / whole;
    pacer.remainder += ticks % whole;
    if (pacer.remainder >= whole) {
        pacer.remainder -= whole;
        ++pacer.deadline;
    }
}

void restartAt(u64 now) {
    pacer.deadline = now;
    pacer.remainder = 0;
}

void startIfNeeded() {
    if (pacer.deadline) return;
    restartAt(SDL_GetPerformanceCounter());
    advanceDeadline();
}

// The callback already sees the new line count, but still the old blank count.
void runBlank() {
    pacer.lines += LinesPerBlank;
    if (pacer.callback) pacer.callback();
    Audio_FrameTick();
    ++pacer.count;
    advanceDeadline();
}

void waitForDeadline() {
    const PerfSection section(PerfSlot::VsyncWait);
    const u64 spin = frequency() * SpinMicroseconds / 1000000;
    for (u64 now; (now = SDL_GetPerformanceCounter()) < pacer.deadline;) {
        const u64 left = pacer.deadline - now;
        if (left <= spin) continue;
        // Sleeps only up to the spin period. A rest below one microsecond gives 0 and is spun away
        // too.
        if (const u64 microseconds = (left - spin) * 1000000 / frequency()) SDL_DelayNS(microseconds * 1000);
    }
}

void waitFrame() {
    startIfNeeded();
    if (Dev_FastMode())
        pacer.deadline = SDL_GetPerformanceCounter();
    else
        waitForDeadline();
    runBlank();
}

// Between the frames of a recording or replay no overdue blanks run, so that both count the same.
bool isBetweenReplayFrames() { return g_blankLog.mode != BlankLogMode::Off && !g_blankLog.pacing; }

void waitFrames(i32 count) {
    for (; count > 0; --count) waitFrame();
}
}  // namespace

i32 VBlank_CatchUp() {
    startIfNeeded();
    if (Dev_FastMode() || isBetweenReplayFrames()) return 0;
    u64 now = SDL_GetPerformanceCounter();
    if (pacer.multiplier != pacer.divisor) {
        // At a changed speed lost time is dropped: the next wait finds its deadline reached and
        // runs one blank at once.
        if (now >= pacer.deadline) restartAt(now);
        return 0;
    }
    if (now < pacer.deadline) return 0;
    const u64 period = frequency() * ClocksPerBlank / ClocksPerSecond;
    // The blank at the deadline counts as well: 7.5 periods late makes 8 blanks, which still run,
    // while 8.2 periods make 9, and all are dropped.
    if ((now - pacer.deadline) / period + 1 > MostCatchUp) {
        restartAt(now);
        advanceDeadline();
        return 0;
    }
    i32 ran = 0;
    for (; (now = SDL_GetPerformanceCounter()) >= pacer.deadline; ++ran) {
        // Running blanks takes time, in which more can fall due; this limit ends the chase.
        if (ran == MostCatchUp) {
            restartAt(now);
            advanceDeadline();
            break;
        }
        runBlank();
    }
    return ran;
}

std::optional<double> VBlank_TimeLeft() {
    startIfNeeded();
    if (Dev_FastMode() || g_blankLog.mode != BlankLogMode::Off || pacer.multiplier != pacer.divisor) return {};
    return (double(pacer.deadline) - double(SDL_GetPerformanceCounter())) * 1000 / double(frequency());
}

i32 VSync_Wait(i32 mode) {
    if (mode < 0) return pacer.count;
    i32 recorded;
    if (ReplayVsync_Take(std::max(mode, 1), &recorded)) {
        waitFrames(recorded);
        return pacer.count;
    }
    const i32 late = VBlank_CatchUp();
    const i32 wait = mode > 0 ? mode : late <= 0 ? 1 : 0;
    waitFrames(wait);
    // Overdue and awaited blanks are stored as one number, since a replay waits for them together:
    // mode 2 with 1 overdue blank records 3.
    ReplayVsync_Record(late + wait);
    return pacer.count;
}

i64 VBlank_Lines() { return pacer.lines; }
VBlankCallback VBlank_SetCallback(VBlankCallback callback) { return std::exchange(pacer.callback, callback); }

i32 FramePacer_SetRatio(i32 divisor, i32 multiplier) {
    if (divisor <= 0 || multiplier <= 0) divisor = multiplier = 1;
    // Deadline 0 makes `startIfNeeded` begin afresh, with a remainder that fits the new divisor.
    if (divisor != pacer.divisor || multiplier != pacer.multiplier) restartAt(0);
    pacer.divisor = divisor;
    pacer.multiplier = multiplier;
    return divisor;
}

double Clock_MillisecondsNow() { return double(SDL_GetPerformanceCounter()) * 1000 / double(frequency()); }

i32 ReplayVsync_Take(i32 wanted, i32* out) {
    BlankLog& log = g_blankLog;
    if (log.mode != BlankLogMode::Play || !log.pacing || !out) return 0;
    *out = std::max(wanted, 1);
    if (log.index >= log.length) {
        log.ranShort = true;
        return 1;  // the recording doesn't have this wait, so `log.total` doesn't count it
    }
    // A stored 0 can't be a recorded wait, as `ReplayVsync_Record` skips counts below 1; the
    // wanted number stands then.
    if (const u16 count = log.counts[log.index++])
        *out = count;
    else
        log.ranShort = true;
    log.total += u32(*out);
    return 1;
}

i32 ReplayVsync_Record(i32 count) {
    BlankLog& log = g_blankLog;
    if (log.mode != BlankLogMode::Record || !log.pacing) return 0;
    if (count <= 0) return count;
    // The total grows even if the log is full, so it still tells the true length of the frame.
    log.total += u32(count);
    if (log.index >= i32(std::size(log.counts)) || count > UINT16_MAX) {
        log.overflowed = true;
        return log.index;
    }
    log.counts[log.index] = u16(count);
    return ++log.index;
}
