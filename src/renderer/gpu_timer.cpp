/*
 * Times frames on the graphics card with a ring of queries, since a result arrives only some time
 * after its frame. GpuTimer_BeginQuery fills the slot at `nextSlot`, and Perf_PollGpuQueries
 * empties slots from `firstPending` in the same order. Each slot keeps its frame's number, so a
 * late result still goes to the right frame.
 */
#include "renderer/gpu_timer.h"

#include "core/perf.h"
#include "renderer/gl.h"
#include "renderer/renderer.h"

struct TimerSlot {
    u32 query, frame;
    bool pending;
};
constexpr int kSlots = 8;
static TimerSlot slots[kSlots];
static int nextSlot, firstPending;
static u32 frameNumber;
static bool queryOpen;

void GpuTimer_Create(int contextVersion) {
    // Timer queries belong to OpenGL from version 3.3; older contexts need the extension.
    g_renderer.hasTimerQueries = (contextVersion > 32 || Gl_HasExtension("GL_ARB_timer_query")) && gl.GetQueryObjectui64v && gl.GetQueryObjectuiv;
    if (g_renderer.hasTimerQueries)
        for (TimerSlot& slot : slots) gl.GenQueries(1, &slot.query);
}

void GpuTimer_BeginQuery() {
    ++frameNumber;
    if (!g_renderer.hasTimerQueries || queryOpen) return;
    // Polling comes first to free finished slots for this frame. It also runs when nobody wants
    // new measurements, so that old ones still drain.
    Perf_PollGpuQueries(0);
    if (!g_rendererOptions.timingOverlay && !Perf_IsRecording()) return;
    TimerSlot& slot = slots[nextSlot];
    if (slot.pending) return;  // all slots still wait for their results, so this frame isn't measured
    gl.BeginQuery(GL_TIME_ELAPSED, slot.query);
    // `frameNumber` has already been raised, so the first frame is 0. It counts unmeasured frames
    // too, which keeps the numbers in step.
    slot.frame = frameNumber - 1;
    slot.pending = queryOpen = true;
    nextSlot = (nextSlot + 1) % kSlots;
}

void GpuTimer_EndQuery() {
    if (queryOpen) gl.EndQuery(GL_TIME_ELAPSED);
    queryOpen = false;
}

void Perf_PollGpuQueries(int wait) {
    while (slots[firstPending].pending) {
        TimerSlot& slot = slots[firstPending];
        GLuint ready = 1;
        // When waiting, `ready` stays 1 and reading the result blocks until the card is done.
        // Otherwise the loop stops at the first unfinished query, so samples are passed on in
        // frame order.
        if (!wait) gl.GetQueryObjectuiv(slot.query, GL_QUERY_RESULT_AVAILABLE, &ready);
        if (!ready) return;
        GLuint64 nanoseconds = 0;
        gl.GetQueryObjectui64v(slot.query, GL_QUERY_RESULT, &nanoseconds);
        // Nanoseconds to milliseconds: 16,600,000 becomes 16.6.
        Perf_AddGpuSample(slot.frame, static_cast<double>(nanoseconds) / 1e6);
        slot.pending = false;
        firstPending = (firstPending + 1) % kSlots;
    }
}

void GpuTimer_Release() {
    // An open query must end first, because OpenGL doesn't hand out the result of an active one.
    GpuTimer_EndQuery();
    if (!g_renderer.hasTimerQueries) return;
    Perf_PollGpuQueries(1);
    for (TimerSlot& slot : slots) {
        gl.DeleteQueries(1, &slot.query);
        slot = {};
    }
    nextSlot = firstPending = 0;
    g_renderer.hasTimerQueries = false;
}
