/*
 * Finishes a frame by drawing the splits that still wait and then bringing the picture to the
 * window, to video memory, or both. `Frame_Draw` sets `s_isDrawn`, and `Frame_PresentIfPending`
 * clears it and swaps the window, so drawing and showing can happen at different times. The main
 * loop's tick shows the picture, counts the frame and then prepares the geometry precision for the
 * next one.
 */
#include "psx/gpu/frame_end.h"

#include "core/dev_switches.h"
#include "core/log.h"
#include "core/perf.h"
#include "core/window_view.h"
#include "psx/gpu/draw_splits.h"
#include "psx/gpu/gpu_state.h"
#include "psx/gte/gte.h"
#include "psx/gte/precision_cache.h"
#include "renderer/draw.h"
#include "renderer/gpu_timer.h"
#include "renderer/present.h"
#include "renderer/renderer.h"
#include "renderer/vram.h"
#include <SDL3/SDL_timer.h>
#include <utility>

static bool s_isDrawn;  // true: the window's next picture is complete, but not shown yet

void Frame_Draw() {
    // Without a pending frame `s_isDrawn` stays as it is, so a picture completed earlier still
    // gets shown.
    if (!Frame_IsPending()) return;
    const PerfSection section(PerfSlot::PlatformEndScene);
    Frame_Done();
    // The waiting splits belong to this picture, so they are drawn before it is copied or
    // presented.
    DrawPendingSplits(0);
    const VramRect display = Display_Area();
    if (Dev_FrameIsSeen()) Scene_WriteToVram(display);
    if (g_rendererOptions.renderScale == 1) {
        Present_VramRect(display);
    } else {
        Present_Frame();
    }
    GpuTimer_EndQuery();
    s_isDrawn = true;
}

void Frame_EndUnseen() {
    if (!Frame_IsPending()) return;
    Frame_Done();
    DrawPendingSplits(0);
    if (Dev_FrameIsSeen()) Scene_WriteToVram(Display_Area());
    GpuTimer_EndQuery();
}

void Frame_PresentIfPending() {
    Frame_Draw();
    // The exchange clears the flag, so a second call without a new picture doesn't swap the window
    // again.
    if (!std::exchange(s_isDrawn, false)) return;
    const PerfSection section(PerfSlot::PlatformEndScene);
    DevFrame_Hook();
    Present_SwapWindow();
}

static void countFrame() {
    constexpr int framesPerLine = 2000;
    static u64 since;
    static int frames;
    const u64 now = SDL_GetPerformanceCounter(), frequency = SDL_GetPerformanceFrequency();
    // The first call only starts the clock. After that, 2000 frames in 40 seconds are logged as
    // 50.00.
    if (!since) {
        since = now;
        return;
    }
    if (++frames < framesPerLine || now <= since) return;
    NativeLog_Print("[VEK Native] FPS: %.2f (last %d frames)\n", frames / (static_cast<double>(now - since) / static_cast<double>(frequency)), frames);
    frames = 0;
    since = now;
}

void Fps_TickHeld() {
    // A pending frame is closed first, so that its splits and timer query don't stay open.
    if (Frame_IsPending()) {
        Frame_Done();
        DrawPendingSplits(0);
        GpuTimer_EndQuery();
    }
    Present_StillPicture(Display_Area());
    DevFrame_Hook();
    Present_SwapWindow();
    countFrame();
}

void Fps_Tick() {
    const PerfSection section(PerfSlot::PlatformEndFrame);
    Frame_PresentIfPending();
    countFrame();
    PrecisionCache_BeginFrame();
    const int precise = g_rendererOptions.preciseGeometry;
    // A setting outside 0 to 3 counts as 0.
    PgeoMode = precise >= 0 && precise <= 3 ? precise : 0;
}
