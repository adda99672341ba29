/*
 * Measures how long game frames and their phases take, and writes two tables and a summary.
 * Perf_ParseOptions starts a recording if the command line asks for one. Perf_BeginFrame ends the
 * frame before and opens the next, and the section calls in between add up the time of each slot.
 * Perf_Finish writes the last row and the summary. Everything is kept in the one record `s`, which
 * has no lock, so calls from several threads must not overlap.
 */
#include "core/perf.h"

#include "core/files.h"
#include "core/log.h"
#include <SDL3/SDL_timer.h>
#include <algorithm>
#include <cstdio>
#include <cstring>

// Told of the begin (true) and end (false) of each section, even while nothing is recorded. Null:
// nobody is told.
void (*g_perfWatcher)(PerfSlot, bool);

namespace {

constexpr int Slots = static_cast<int>(PerfSlot::Count), WorstFrames = 20, FlushEvery = 120;
// One video frame takes about 16.683 ms. The budget for a frame that names none is two of them,
// about 33.367 ms.
constexpr double VideoFrameMs = 1000 / 59.94, UnsetBudgetMs = 2 * VideoFrameMs;
constexpr std::size_t LongestFolder = 1023;

struct SlotInfo {
    const char* column;
    bool mayDominate;  // false: the phase contains others or waits, so it isn't named as a frame's longest
};
// The place in this table is the number of the PerfSlot, so both must keep the same order. The
// compiler accepts a table that is too short, and its last columns would then be null.
constexpr SlotInfo SlotInfos[Slots] = {
    {"game_logic_ms", true},
    {"render_frame_ms", false},
    {"mainframe_setup_ms", true},
    {"mainframe_effects_ms", true},
    {"mainframe_hud_ms", true},
    {"mainframe_queue_instances_ms", true},
    {"mainframe_execute_instances_ms", true},
    {"mainframe_level_geometry_ms", true},
    {"mainframe_post_level_ms", true},
    {"mainframe_refreshcard_ms", true},
    {"mainframe_clear_screen_ms", true},
    {"mainframe_ui_ms", true},
    {"mainframe_render_vsync_ms", false},
    {"platform_end_frame_ms", false},
    {"platform_end_scene_ms", false},
    {"render_submit_ms", true},
    {"platform_begin_scene_ms", true},
    {"draw_otag_ms", false},
    {"draw_otag_parse_ms", true},
    {"draw_all_splits_ms", true},
    {"renderer_begin_scene_ms", true},
    {"renderer_update_vram_ms", true},
    {"renderer_vertex_upload_ms", true},
    {"renderer_draw_triangles_ms", true},
    {"framebuffer_store_ms", false},
    {"framebuffer_readback_ms", true},
    {"swap_window_ms", true},
    {"vsync_wait_ms", false},
    {"audio_vblank_ms", true},
};

// `depth` counts the begins that are still open, and `start` belongs to the outermost one.
// `frameMs` is the sum of the current frame, which is added to `runMs` when the row is written.
struct SlotTime {
    int depth;
    u64 start;
    double frameMs, runMs;
};

struct Row {  // a row of frame_times.csv; the times of all slots are written behind these values
    u32 index;
    double total, work, overBudget, workOverBudget;
    int dominant;
    double dominantMs;
    PerfFrameState state;
    AudioStats audio;  // sound frames missing or dropped during this game frame, and those queued at its start
};
// The names must stay in the order in which writeRow prints the values: 6 measured ones, 11 of the
// game's state and 3 of the sound. The index before them has its name added separately.
constexpr const char* RowColumns = "total_ms,work_ms,over_budget_ms,work_over_budget_ms,dominant_bucket,dominant_ms,frameCounter,timer,level_id,game_mode1,"
                                   "loading_stage,bool_demo_mode,num_plyr,elapsed_time_ms,vsync_till_flip,vSync_between_drawSync,frameTimer_VsyncCallback,"
                                   "audio_underrun_delta,audio_overflow_delta,audio_queued_frames";

struct Recorder {
    bool isRecording, isInFrame;
    u64 frameStart;
    SlotTime slots[Slots];
    PerfFrameState state;
    AudioStats audioAtStart;

    u32 frames, overBudget, workOverBudget, over1_5, over2;
    double total, work, mostTotal, mostWork;
    u32 gpuFrames;
    double gpu, mostGpu;
    // Sorted by work, longest first; the first `worstCount` rows are in use.
    Row worst[WorstFrames];
    int worstCount;

    std::string framePath, gpuPath, summaryPath;
    std::FILE *frameFile, *gpuFile;
} s;

u64 now() { return SDL_GetPerformanceCounter(); }

double msSince(u64 start) {
    static const double perMs = static_cast<double>(SDL_GetPerformanceFrequency()) / 1000;
    return static_cast<double>(now() - start) / perMs;
}

// The first --perf-dir with a folder behind it wins, and --perf alone takes the default folder. A
// --perf-dir at the very end only prints an error, so --perf beside it still counts.
std::string folderOf(int argc, const char* const* argv) {  // folder for the recording; empty: nothing is recorded
    std::string folder;
    for (int i = 1; i + 1 < argc && folder.empty(); ++i)
        if (!std::strcmp(argv[i], "--perf-dir")) folder = argv[i + 1];
    if (argc > 1 && !std::strcmp(argv[argc - 1], "--perf-dir")) NativeLog_PrintError("[VEK Perf] --perf-dir needs a folder\n");
    const bool isAsked = std::any_of(argv + std::min(argc, 1), argv + argc, [](const char* argument) { return !std::strcmp(argument, "--perf"); });
    return folder.empty() && isAsked ? "debug/perf/perf-latest" : folder;
}

// Always returns 1, the failure result of Perf_ParseOptions, so callers can return it directly.
// The format must have exactly one %s.
int refuse(const char* format, const std::string& path) {
    NativeLog_PrintError(format, path.c_str());
    return 1;
}

std::FILE* startTable(const std::string& path, const std::string& columns) {
    std::FILE* file = Plat_Open(path, "wb");
    if (!file) return nullptr;
    std::fprintf(file, "%s\n", columns.c_str());
    // Brings the header into the file at once, even if the run breaks off before the first regular
    // flush.
    std::fflush(file);
    return file;
}

int start(const std::string& folder) {
    // Clears the sums and worst frames of an earlier recording.
    s = {};
    s.framePath = Path_Join(folder, "frame_times.csv");
    s.gpuPath = Path_Join(folder, "gpu_frame_times.csv");
    s.summaryPath = Path_Join(folder, "summary.txt");
    if (!Dir_CreateParents(s.framePath)) return refuse("[VEK Perf] failed to create perf output directory: %s\n", folder);
    std::string columns = std::string("frame_index,") + RowColumns;
    for (const SlotInfo& slot : SlotInfos) columns += std::string(",") + slot.column;
    s.frameFile = startTable(s.framePath, columns);
    if (!s.frameFile) return refuse("[VEK Perf] failed to open frame CSV: %s\n", s.framePath);
    s.gpuFile = startTable(s.gpuPath, "renderer_frame_index,gpu_ms");
    if (!s.gpuFile) {
        std::fclose(s.frameFile);
        return refuse("[VEK Perf] failed to open GPU frame CSV: %s\n", s.gpuPath);
    }
    // Set only after both files are open, so the functions that check it can write without testing
    // the file pointers.
    s.isRecording = true;
    NativeLog_Print("[VEK Perf] capturing frame times: %s\n", s.framePath.c_str());
    NativeLog_Print("[VEK Perf] capturing GPU frame times: %s\n", s.gpuPath.c_str());
    return 0;
}

// Leaves the line open: Perf_WriteFrameRow adds the slot times behind it, while the summary ends
// it right away.
void writeRow(std::FILE* file, const Row& row) {
    const char* dominant = row.dominant >= 0 && row.dominant < Slots ? SlotInfos[row.dominant].column : "unknown_ms";
    std::fprintf(file, "%u,%.3f,%.3f,%.3f,%.3f,%s,%.3f", row.index, row.total, row.work, row.overBudget, row.workOverBudget, dominant, row.dominantMs);
    const PerfFrameState& g = row.state;
    for (const i32 value : {g.frameCounter, g.timer, g.levelId, g.gameMode1, g.loadingStage, g.isDemo, g.playerCount, g.elapsedMs, g.vsyncTillFlip,
                            g.vsyncBetweenDrawSync, g.frameTimerVsync, row.audio.underrunFrames, row.audio.overflowFrames, row.audio.queuedFrames})
        std::fprintf(file, ",%d", value);
}

// A vsyncTillFlip of 1 allows about 16.683 ms and 3 about 50.05 ms. Values below 1 count as not
// set.
double budgetOf(const PerfFrameState& state) { return state.vsyncTillFlip < 1 ? UnsetBudgetMs : state.vsyncTillFlip * VideoFrameMs; }

// Work is the total without the wait for the vertical blank. With a total of 40 ms, a wait of 10
// ms and a budget of 33.367 ms, the work is 30 ms, overBudget is 6.633 and workOverBudget is 0.
Row measure() {
    Row row = {};
    row.index = s.frames;
    row.total = msSince(s.frameStart);
    row.work = std::max(row.total - s.slots[static_cast<int>(PerfSlot::VsyncWait)].frameMs, 0.0);
    row.overBudget = std::max(row.total - budgetOf(s.state), 0.0);
    row.workOverBudget = std::max(row.work - budgetOf(s.state), 0.0);
    for (int i = 0; i < Slots; ++i)
        if (SlotInfos[i].mayDominate && s.slots[i].frameMs > row.dominantMs) {
            row.dominant = i;
            row.dominantMs = s.slots[i].frameMs;
        }
    row.state = s.state;
    const AudioStats audio = Audio_Stats();
    // The first two are running counts, so their growth belongs to this frame: 480 at its start
    // and 720 now give 240. The queue is a level, so its value from the start is kept as it is.
    row.audio = {audio.underrunFrames - s.audioAtStart.underrunFrames, audio.overflowFrames - s.audioAtStart.overflowFrames, s.audioAtStart.queuedFrames, 0};
    return row;
}

void sumUp(const Row& row) {
    const double budget = budgetOf(row.state);
    ++s.frames;
    s.total += row.total;
    s.work += row.work;
    s.mostTotal = std::max(s.mostTotal, row.total);
    s.mostWork = std::max(s.mostWork, row.work);
    // Each comparison adds 0 or 1, and the groups overlap: with a budget of 33.367 ms, a frame of
    // 70 ms counts as over budget, over 1.5 times and over 2 times.
    s.overBudget += row.total > budget;
    s.workOverBudget += row.work > budget;
    s.over1_5 += row.total > 1.5 * budget;
    s.over2 += row.total > 2 * budget;
}

// Finds the first kept row with less work and moves it and those after it back by one. For 30, 20
// and 10 ms, a new row of 25 goes to index 1. In a full list the last row drops out, and a row
// that beats none is ignored. Equal rows keep their order of arrival.
void keepIfWorst(const Row& row) {
    Row* const end = s.worst + s.worstCount;
    Row* const at = std::find_if(s.worst, end, [&](const Row& kept) { return kept.work < row.work; });
    if (at == s.worst + WorstFrames) return;
    if (s.worstCount < WorstFrames) ++s.worstCount;
    std::move_backward(at, s.worst + s.worstCount - 1, s.worst + s.worstCount);
    *at = row;
}

// Gives 0 for a run without frames or GPU samples, where the division would yield no number.
double average(double sum, u32 count) { return count ? sum / count : 0; }

void writeSummary(std::FILE* file) {
    std::fprintf(file, "frames=%u\naverage_ms=%.3f\naverage_work_ms=%.3f\nmax_ms=%.3f\nmax_work_ms=%.3f\n", s.frames, average(s.total, s.frames),
                 average(s.work, s.frames), s.mostTotal, s.mostWork);
    std::fprintf(file, "gpu_frames=%u\naverage_gpu_ms=%.3f\nmax_gpu_ms=%.3f\n", s.gpuFrames, average(s.gpu, s.gpuFrames), s.mostGpu);
    std::fprintf(file, "frames_over_budget=%u\nwork_frames_over_budget=%u\nframes_over_1_5x_budget=%u\nframes_over_2x_budget=%u\n", s.overBudget,
                 s.workOverBudget, s.over1_5, s.over2);
    std::fprintf(file, "csv_path=%s\ngpu_csv_path=%s\n\nbucket_totals_ms:\n", s.framePath.c_str(), s.gpuPath.c_str());
    for (int i = 0; i < Slots; ++i) std::fprintf(file, "  %s: %.3f\n", SlotInfos[i].column, s.slots[i].runMs);
    std::fprintf(file, "\ntop_worst_work_frames:\nframe,%s\n", RowColumns);
    for (int i = 0; i < s.worstCount; ++i) {
        writeRow(file, s.worst[i]);
        std::fputc('\n', file);
    }
}

}  // namespace

// Returns 0 if the recording has started or none was asked for, and 1 if it was asked for but
// refused.
int Perf_ParseOptions(int argc, const char* const* argv) {
    std::string folder = folderOf(argc, argv);
    if (folder.empty()) return 0;
    if (folder.size() > LongestFolder) return refuse("[VEK Perf] invalid perf output path: %s\n", folder);
    return start(folder);
}

int Perf_IsRecording() { return s.isRecording; }

void Perf_BeginFrame(const PerfFrameState& state) {
    if (!s.isRecording) return;
    // Has to come first, since the row is made from the slot times, state and sound counts that
    // the next lines replace.
    Perf_WriteFrameRow();
    // The depth is cleared, too, so a section left open in the last frame adds nothing, and its
    // late end is ignored.
    for (SlotTime& slot : s.slots) slot = {0, 0, 0, slot.runMs};
    s.state = state;
    s.audioAtStart = Audio_Stats();
    s.isInFrame = true;
    // Taken last, so that writing the old row and asking for the sound counts don't add to the new
    // frame's time.
    s.frameStart = now();
}

// Only the outermost begin of a slot starts the clock. Begins at 0 and 2 ms with ends at 5 and 9
// ms add 9 ms, not 12.
void Perf_SectionBegin(PerfSlot slot) {
    if (g_perfWatcher) g_perfWatcher(slot, true);
    if (!s.isInFrame) return;
    SlotTime& time = s.slots[static_cast<int>(slot)];
    if (!time.depth++) time.start = now();
}

void FramePerf_EndSpan(PerfSlot slot) {
    if (g_perfWatcher) g_perfWatcher(slot, false);
    SlotTime& time = s.slots[static_cast<int>(slot)];
    // The test of `depth` ignores an end without a begin, which would otherwise push the count
    // below 0.
    if (s.isInFrame && time.depth && !--time.depth) time.frameMs += msSince(time.start);
}

// May be called before the next Perf_BeginFrame to end a frame early. The call in there then finds
// no open frame and writes nothing.
void Perf_WriteFrameRow() {
    if (!s.isInFrame) return;
    // Measured before anything is printed, so the row's own writing isn't in its times.
    const Row row = measure();
    writeRow(s.frameFile, row);
    for (SlotTime& slot : s.slots) {
        std::fprintf(s.frameFile, ",%.3f", slot.frameMs);
        slot.runMs += slot.frameMs;
    }
    std::fputc('\n', s.frameFile);
    sumUp(row);
    keepIfWorst(row);
    if (s.frames % FlushEvery == 0) std::fflush(s.frameFile);
    s.isInFrame = false;
}

// Samples are counted apart from the game's frames, with the renderer's numbers, and are also
// taken between two frames.
void Perf_AddGpuSample(u32 rendererFrame, double milliseconds) {
    if (!s.isRecording) return;
    std::fprintf(s.gpuFile, "%u,%.3f\n", rendererFrame, milliseconds);
    ++s.gpuFrames;
    s.gpu += milliseconds;
    s.mostGpu = std::max(s.mostGpu, milliseconds);
}

// Call it only during a recording, since it closes both files without a check;
// Perf_FinishIfRecording makes that check. The last row must come before the summary, whose sums
// it still changes.
void Perf_Finish() {
    Perf_WriteFrameRow();
    std::fclose(s.frameFile);
    std::fclose(s.gpuFile);
    if (std::FILE* file = Plat_Open(s.summaryPath, "wb")) {
        writeSummary(file);
        std::fclose(file);
    } else
        NativeLog_PrintError("[VEK Perf] failed to write summary: %s\n", s.summaryPath.c_str());
    NativeLog_Print("[VEK Perf] frames=%u avg=%.3fms avgWork=%.3fms max=%.3fms maxWork=%.3fms overBudget=%u workOverBudget=%u over1.5x=%u over2x=%u\n",
                    s.frames, average(s.total, s.frames), average(s.work, s.frames), s.mostTotal, s.mostWork, s.overBudget, s.workOverBudget, s.over1_5,
                    s.over2);
    NativeLog_Print("[VEK Perf] summary: %s\n", s.summaryPath.c_str());
    // From here on, Perf_BeginFrame and Perf_AddGpuSample return at once and don't touch the
    // closed files.
    s.isRecording = false;
}

void Perf_FinishIfRecording() {
    if (s.isRecording) Perf_Finish();
}
