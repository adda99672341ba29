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

using namespace ids;

namespace {
constexpr double Reserve = 2;  // milliseconds between the end of a frame's work and its blank

struct {
    FrameWork work;
    double begun;     // when the frame should have begun: a late start counts as work
    i32 blanksLeft;   // until the frame's picture is due
    bool isAdjusted;  // false: the frame begins immediately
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
    constexpr std::size_t Fewest = 60;
    if (m_count < Fewest) return 2 * BlankMilliseconds;  // as long as a frame at 30 frames a second
    return *std::max_element(m_took.begin(), m_took.begin() + std::ptrdiff_t(std::min(m_count, Remembered)));
}

void FramePace_Begin() {
    s.blanksLeft = fps60Mode ? 1 : 2;
    s.isAdjusted = VBlank_TimeLeft().has_value();
    if (!s.isAdjusted) return;
    if (Globals().loadStep != LoadStep::None) s.work.forget();
    const double work = s.work.expected() + Reserve;
    if (s.blanksLeft > 1 && work <= BlankMilliseconds) passBlank();
    const double wait = std::max(untilShown() - work, 0.0);
    s.begun = Clock_MillisecondsNow() + wait;
    SDL_DelayNS(u64(wait * 1e6));
    Input_PumpEvents();  // the window may have shown the last picture long after its blank
}

void FramePace_Show() {
    constexpr double Late = 4;  // milliseconds by which the next frame begins earlier if the card was too slow for this one
    Gpu_DrawSync();
    Frame_Draw();
    if (s.isAdjusted) {
        const PerfSection section(PerfSlot::VsyncWait);
        const double late = waitForCard() ? 0 : Late;
        s.work.add(Clock_MillisecondsNow() - s.begun + late);
    }
    if (s.blanksLeft > 0) Gpu_WaitFrameDrawn(s.blanksLeft);
}
