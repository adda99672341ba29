/*
 * Measures where the time of each frame goes, and logs frames of more than 250 ms and slow
 * multiworld parts of other frames. Between `FrameWatchdog_BeginFrame` and
 * `FrameWatchdog_EndFrame` the perf sections arrive through `watchSection`, and `s_watch` gives
 * each moment to one bucket at most, that of the innermost open section. The stages of the
 * multiworld have their own clocks in `s_stages`, which can overlap each other and the buckets.
 * `ApPerf_BeginApFrame` and `ApPerf_EndApFrame` belong inside a frame; outside one, their time
 * reaches no bucket.
 */
#include "ap/runtime/frame_watchdog.h"

#include "ap/runtime/race_rules.h"
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/log.h"
#include "core/perf.h"
#include "game/engine/game_globals.h"
#include "renderer/renderer.h"
#include <SDL3/SDL_timer.h>
#include <algorithm>
#include <array>
#include <cstdio>
#include <string>

using namespace ids;

namespace {
constexpr i32 StallMs = 250, SlowApMs = 50, MostInLogMs = 1000;
constexpr int Stages = int(ApStage::Count), DeepestStack = 8;

enum Bucket { Ap, Logic, Render, Scene, Submit, Readback, Present, Swap, Vsync, BucketCount };

double nowMs() {
    static const double perMs = double(SDL_GetPerformanceFrequency()) / 1000;
    return double(SDL_GetPerformanceCounter()) / perMs;
}

// A stage can be entered again while it is open, so only the outermost entry starts the clock and
// only its exit adds to `total`.
struct StageTime {
    double total = 0, start = 0;
    int depth = 0;
};

struct Watch {
    bool runs = false;
    double start = 0, stamp = 0;
    std::array<double, BucketCount> buckets{};
    std::array<int, DeepestStack> stack{};
    int depth = 0, overflow = 0;
    i32 items = 0, checks = 0;
    i64 lastItem = -1;
    i32 loadStep = 0;

    void charge() {  // adds the time since the previous call to the innermost open section
        const double now = nowMs();
        // If Logic runs from 0 to 20 ms and Ap inside it from 10 to 15 ms, Logic gets 10 + 5 = 15
        // ms and Ap gets 5 ms, so nothing counts twice. Time without an open section goes to no
        // bucket and is logged as rest.
        if (depth) buckets[std::size_t(stack[std::size_t(depth - 1)])] += std::max(now - stamp, 0.0);
        stamp = now;
    }
    void enter(int bucket) {
        if (!runs) return;
        // A ninth nested section is only counted, so that its `leave` takes the count back instead
        // of closing a stored section. Its time goes to the eighth.
        if (depth == DeepestStack) {
            ++overflow;
            return;
        }
        // Must come before the push, or the time until now would go to the new section instead of
        // the one around it.
        charge();
        stack[std::size_t(depth++)] = bucket;
    }
    void leave(int bucket) {
        if (!runs) return;
        if (overflow) {
            --overflow;
            return;
        }
        // Inner sections that are still open are dropped together with this one. A `leave` without
        // an `enter`, as for a section that began before the frame, changes nothing.
        int at = depth - 1;
        while (at >= 0 && stack[std::size_t(at)] != bucket) --at;
        if (at < 0) return;
        charge();
        depth = at;
    }
};

Watch s_watch;
std::array<StageTime, Stages> s_stages;
// The start value lets the first stall be logged even if the timer is still near 0.
double s_apStart, s_lastStall = -MostInLogMs;
u32 s_suppressed;
bool s_slowApWaits;
i32 s_level, s_frame;

int ms(double time) { return int(time); }
int ms(ApStage stage) { return ms(s_stages[std::size_t(stage)].total); }
int ms(Bucket bucket) { return ms(s_watch.buckets[bucket]); }

int bucketOf(PerfSlot slot) {  // -1: the watchdog doesn't measure this section separately
    switch (slot) {
    case PerfSlot::GameLogic: return Logic;
    case PerfSlot::RenderFrame: return Render;
    case PerfSlot::PlatformEndScene: return Present;
    case PerfSlot::RenderSubmit: return Submit;
    case PerfSlot::PlatformBeginScene: return Scene;
    case PerfSlot::FramebufferReadback: return Readback;
    case PerfSlot::SwapWindow: return Swap;
    case PerfSlot::VsyncWait: return Vsync;
    default: return -1;
    }
}

void watchSection(PerfSlot slot, bool begins) {
    const int bucket = bucketOf(slot);
    if (bucket < 0) return;
    if (begins)
        s_watch.enter(bucket);
    else
        s_watch.leave(bucket);
}

void enterStage(ApStage stage) {
    StageTime& time = s_stages[std::size_t(stage)];
    if (!time.depth++) time.start = nowMs();
}
void leaveStage(ApStage stage) {
    StageTime& time = s_stages[std::size_t(stage)];
    if (time.depth && !--time.depth) time.total += nowMs() - time.start;
}
// `s_stages` has no lock, so only one thread may change it. The flag is set in
// `FrameWatchdog_BeginFrame`, so log lines before the first frame aren't timed either.
thread_local bool t_isGameThread;  // log lines of other threads must not be measured
void watchLog(bool begins) {
    if (!t_isGameThread) return;
    if (begins)
        enterStage(ApStage::LogIo);
    else
        leaveStage(ApStage::LogIo);
}
[[maybe_unused]] const bool s_isLogTimed = (g_logTimer = watchLog, true);  // set before `main`, when no other thread can log yet

const char* vsyncName() {
    constexpr const char* Names[] = {"off", "on", "adaptive"};
    const i32 vsync = g_rendererOptions.vsync;
    return vsync >= 0 && vsync < i32(std::size(Names)) ? Names[vsync] : "?";
}

std::string stepName(i32 step) {
    switch (step) {
    case LoadStep::WaitExtraMenuFile: return "vlc";
    case LoadStep::RestartRequested: return "restart";
    case LoadStep::ChangeRequested: return "requested";
    case LoadStep::Finished: return "finished";
    case LoadStep::None: return "idle";
    default: return (step < 0 ? "" : "stage") + std::to_string(step);
    }
}

const char* modeName(const GameState& game) {
    if (Globals().loadStep != LoadStep::None || game.gameMode & GameMode::LoadPending) return "load";
    if (game.gameMode & GameMode::MenuScene) return "menu";
    if (game.gameMode & GameMode::Cutscene) return "cutscene";
    return game.gameMode & GameMode::Hub ? "hub" : "race";
}

void tellStall(const GameState& game, double total) {
    // If the load step has changed since the start of the frame, the line shows both, for example
    // `idle>requested`.
    const std::string before = stepName(s_watch.loadStep), now = stepName(Globals().loadStep);
    double timed = 0;
    // Only buckets are added up. The time of the stages already lies in a bucket or in the rest,
    // and would count twice.
    for (const double bucket : s_watch.buckets) timed += bucket;
    const int dump = ms(ApStage::Dump), log = ms(ApStage::LogIo);
    ApLog_Print("[AP PERF] frame stall: total=%dms ap=%dms (poll=%d verify=%d item=%d) io=%dms (dump=%d log=%d) logic=%dms render=%dms scene=%dms submit=%dms "
                "readback=%dms present=%dms swap=%dms vsync=%dms rest=%dms | mode=%s paused=%d load=%s gm1=0x%08x main=%d lvl=%d t=%u items=%d last_item=%lld "
                "checks=%d state_write=%d net=%s vsync_opt=%s fullscreen=%d (suppressed=%u)\n",
                ms(total), ms(Ap), ms(ApStage::Poll), ms(ApStage::Verify), ms(ApStage::Item), dump + log, dump, log, ms(Logic), ms(Render), ms(Scene),
                ms(Submit), ms(Readback), ms(Present), ms(Swap), ms(Vsync), ms(std::max(total - timed, 0.0)), modeName(game),
                (game.gameMode & GameMode::AnyPause) != 0, (before == now ? now : before + '>' + now).c_str(), game.gameMode, Globals().loadingStage,
                ApRace_ReportedLevel(game), game.frameCount, s_watch.items, static_cast<long long>(s_watch.lastItem), s_watch.checks, dump > 0,
                ApSession_IsSlotConnected() ? "connected" : "offline", vsyncName(), g_rendererOptions.fullscreen, s_suppressed);
}
}  // namespace

void FrameWatchdog_Announce() {
    const auto orUnknown = [](const char* text) { return *text ? text : "?"; };
    ApLog_Print("[AP PERF] frame watchdog on: threshold=%dms adapter=\"%s\" vendor=\"%s\" gl=\"%s\" vsync_opt=%s fullscreen=%d\n", StallMs,
                orUnknown(g_renderer.adapterName), orUnknown(g_renderer.vendorName), orUnknown(g_renderer.versionText), vsyncName(),
                g_rendererOptions.fullscreen);
}

void FrameWatchdog_BeginFrame() {
    t_isGameThread = true;
    g_perfWatcher = watchSection;
    for (StageTime& stage : s_stages) stage.total = 0;
    s_slowApWaits = false;
    s_watch = {};
    s_watch.loadStep = Globals().loadStep;
    s_watch.start = s_watch.stamp = nowMs();
    s_watch.runs = true;
}

void FrameWatchdog_EndFrame() {
    s_watch.charge();
    s_watch.runs = false;
    const double now = nowMs(), total = now - s_watch.start;
    if (total > StallMs) {
        // At most one stall is logged per second; the others are counted, and the next line gives
        // their number as suppressed.
        if (now - s_lastStall < MostInLogMs) {
            ++s_suppressed;
        } else {
            s_lastStall = now;
            s_slowApWaits = false;  // the line about the whole frame contains the multiworld's times, too
            tellStall(Game(), total);
            s_suppressed = 0;
        }
    }
    // After a stall that was only counted, the line about the multiworld is still waiting and is
    // written here.
    if (s_slowApWaits) Log_WriteRateLimited(now);
    s_slowApWaits = false;
}

void FrameWatchdog_NoteItems(i32 count, i64 lastItem, i32 checks) {
    s_watch.items += std::max(count, 0);
    s_watch.lastItem = lastItem;
    s_watch.checks = checks;
}

void ApPerf_BeginApFrame(const GameState& game) {
    s_apStart = nowMs();
    s_level = ApRace_ReportedLevel(game);
    s_frame = i32(game.frameCount);
    // Drops log time from earlier in the frame, which isn't part of the multiworld's total and
    // would make the rest too small.
    for (StageTime& stage : s_stages) stage.total = 0;
    s_watch.enter(Ap);
}

void ApPerf_EndApFrame() {
    s_watch.leave(Ap);
    const double total = nowMs() - s_apStart;
    // Compares whole milliseconds, so 50.9 ms counts as 50 and isn't logged.
    if (ms(total) <= SlowApMs) return;
    double staged = 0;
    for (const StageTime& stage : s_stages) staged += stage.total;
    std::snprintf(g_rateLimitedText, sizeof g_rateLimitedText,
                  "[AP PERF] slow AP frame: total=%dms poll=%dms verify=%dms item=%dms dump=%dms logio=%dms rest=%dms lvl=%d t=%u", ms(total),
                  ms(ApStage::Poll), ms(ApStage::Verify), ms(ApStage::Item), ms(ApStage::Dump), ms(ApStage::LogIo), ms(std::max(total - staged, 0.0)), s_level,
                  u32(s_frame));
    // During a frame the text waits for `FrameWatchdog_EndFrame`, which drops it if the stall line
    // tells the same. Without a running frame nothing would fetch it, so it is written at once.
    s_slowApWaits = s_watch.runs;
    if (!s_watch.runs) Log_WriteRateLimited(nowMs());
}

ApPerfStage::ApPerfStage(ApStage stage) : m_stage(stage) { enterStage(stage); }
ApPerfStage::~ApPerfStage() { leaveStage(m_stage); }
