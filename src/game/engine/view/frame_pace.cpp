#include "game/engine/view/frame_pace.h"

#include "core/ids/game_mode.h"
#include "core/perf.h"
#include "game/asks/every_frame.h"
#include "game/engine/fixed_math.h"
#include "game/engine/game_globals.h"
#include "game/engine/view/frame_submit.h"
#include "psx/gpu/draw_library.h"
#include "psx/gpu/frame_end.h"
#include "psx/vblank.h"
#include "renderer/present.h"

#include <SDL3/SDL_timer.h>
#include <algorithm>
#include <utility>

using namespace ids;

namespace {
// In milliseconds. `Reserve`: between the end of a frame's work and its blank; `Late`: a picture that comes so long after its blank may be seen to stutter
constexpr double Reserve = 2, Late = 4;
constexpr i32 Seldom = 3600;  // frames

struct {
    FrameWork work;
    double begun;            // when the frame should have begun: a late start counts as work
    i32 blanksLeft;          // until the frame's picture is due
    i64 linesWaited;         // before the frame began
    bool isAdjusted;         // false: the frame begins immediately, and its work isn't measured
    bool hasTime;            // true: the picture should come in time
    i32 sinceLate = Seldom;  // adjusted frames since a picture came late all the same
    i32 hurried;             // frames that still begin immediately for that reason
} s;

double untilShown() { return VBlank_TimeLeft().value_or(0) + (s.blanksLeft - 1) * BlankMilliseconds; }

void passBlank() {
    const i32 before = VSync_Wait(-1);
    s.blanksLeft -= VSync_Wait(0) - before;
}

// Each blank comes in time while the graphics card works, since the music's clock depends on it. False: the card hasn't finished before the last blank.
bool waitForCard() {
    while (!Present_WaitUntilDrawn(VBlank_TimeLeft().value_or(0) - Reserve / 2)) {
        if (s.blanksLeft <= 1) return false;
        passBlank();
    }
    return true;
}
}  // namespace

double FrameWork::expected() const {
    if (!isKnown()) return 2 * BlankMilliseconds;  // as long as a frame at 30 frames a second
    return *std::max_element(m_took.begin(), m_took.begin() + std::ptrdiff_t(std::min(m_count, Remembered)));
}

static void waitToBegin() {
    if (Globals().loadStep != LoadStep::None) s.work.forget();
    const double work = s.work.expected() + Reserve;
    if (s.blanksLeft > 1 && work <= BlankMilliseconds) passBlank();
    const double left = untilShown(), wait = std::max(left - work, 0.0);
    s.hasTime = s.work.isKnown() && left >= std::min(work, BlankMilliseconds / 2);
    s.begun = Clock_MillisecondsNow() + wait;
    SDL_DelayNS(u64(wait * 1e6));
}

// A busy computer may wake the program late each time it sleeps. So after a late picture the program sleeps as rarely as it can: for 3600 frames if every hundredth
// picture is late, and for fewer if late pictures are rarer.
static void watchBlank() {
    constexpr i32 Often = 100;
    ++s.sinceLate;
    if (!s.hasTime || BlankMilliseconds - VBlank_TimeLeft().value_or(BlankMilliseconds) < Late) return;
    s.hurried = Often * Seldom / std::max(std::exchange(s.sinceLate, 0), Often);
}

void FramePace_Begin() {
    s.blanksLeft = fps60Mode ? 1 : 2;
    const bool followsClock = VBlank_TimeLeft().has_value();
    s.isAdjusted = followsClock && !s.hurried;
    const i64 shown = VBlank_Lines();
    if (s.isAdjusted) waitToBegin();
    s.linesWaited = VBlank_Lines() - shown;
    s.hurried = std::max(s.hurried - 1, 0);
    if (followsClock) Input_PumpEvents();  // the window may have shown the last picture long after its blank
}

void FramePace_Show() {
    Gpu_DrawSync();
    Frame_Draw();
    if (s.isAdjusted) {
        const PerfSection section(PerfSlot::VsyncWait);
        const double missing = waitForCard() ? 0 : Late;  // a guess: the next frame begins that much earlier
        s.work.add(Clock_MillisecondsNow() - s.begun + missing);
    }
    if (s.blanksLeft > 0) Gpu_WaitFrameDrawn(s.blanksLeft);
    if (s.isAdjusted) watchBlank();
}

i64 FramePace_Lines() { return VBlank_Lines() - s.linesWaited; }
