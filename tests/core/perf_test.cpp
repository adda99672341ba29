#include "core/perf.h"
#include "core/sanitizer.h"
#include "psx/spu/audio.h"
#include "tests/support/work_folder.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <sstream>
#include <thread>

#if defined(__SANITIZE_ADDRESS__)
extern "C" int __sanitizer_install_malloc_and_free_hooks(void (*onMalloc)(const volatile void*, std::size_t), void (*onFree)(const volatile void*));
#endif

[[maybe_unused]] static int s_allocations;

static std::vector<std::vector<std::string>> tableOf(const std::string& name) {
    std::istringstream text(WorkFolder::read(name));
    std::vector<std::vector<std::string>> rows;
    for (std::string line, cell; std::getline(text, line);) {
        std::istringstream cells(line);
        for (rows.emplace_back(); std::getline(cells, cell, ',');) rows.back().push_back(cell);
    }
    return rows;
}

static void sleepMs(int ms) { std::this_thread::sleep_for(std::chrono::milliseconds(ms)); }

TEST(Perf, NothingWithoutItsOptions) {
    const WorkFolder folder;
    const char* const arguments[] = {"vek", "--perf-dir"};
    EXPECT_EQ(Perf_ParseOptions(2, arguments), 0);
    EXPECT_FALSE(Perf_IsRecording());
    const std::string tooLong(1024, 'x');
    const char* const longFolder[] = {"vek", "--perf-dir", tooLong.c_str()};
    EXPECT_NE(Perf_ParseOptions(3, longFolder), 0);
    const char* const inFile[] = {"vek", "--perf-dir", "/dev/null/x"};
    EXPECT_NE(Perf_ParseOptions(3, inFile), 0);
}

TEST(Perf, FramesAndTheirPhases) {
    const WorkFolder folder;
    const char* const arguments[] = {"vek", "--perf", "--perf-dir", "out/run"};
    ASSERT_EQ(Perf_ParseOptions(4, arguments), 0);
    Audio_ClearQueue();
    const AudioFrame sound[77] = {};
    AudioQueue_Push(sound, 77);
    PerfFrameState state = {10, 20, 3, 0, 0, 0, 2, 40, 2, 0, 0};
    Perf_BeginFrame(state);
    {
        const PerfSection outer(PerfSlot::MainframeHud);
        const PerfSection inner(PerfSlot::MainframeHud);  // a phase within itself must not start its time anew
        sleepMs(20);
    }
    {
        const PerfSection wait(PerfSlot::VsyncWait);
        sleepMs(30);
    }
    state.frameCounter = 11;
    Perf_BeginFrame(state);
    Perf_AddGpuSample(5, 1.5);
    Perf_Finish();
    Audio_ClearQueue();

    const auto rows = tableOf("out/run/frame_times.csv");
    ASSERT_EQ(rows.size(), 3u);
    ASSERT_EQ(rows[0].size(), 50u);
    const auto cell = [&](std::size_t row, const std::string& name) {
        const auto at = std::find(rows[0].begin(), rows[0].end(), name);
        return at == rows[0].end() ? std::string() : rows[row].at(static_cast<std::size_t>(at - rows[0].begin()));
    };
    EXPECT_EQ(rows[1].size(), 50u);
    EXPECT_EQ(cell(1, "dominant_bucket"), "mainframe_hud_ms");
    EXPECT_GE(std::stod(cell(1, "mainframe_hud_ms")), 20);
    EXPECT_GE(std::stod(cell(1, "total_ms")), 50);
    EXPECT_NEAR(std::stod(cell(1, "work_ms")), std::stod(cell(1, "total_ms")) - std::stod(cell(1, "vsync_wait_ms")), 0.002);
    EXPECT_NEAR(std::stod(cell(1, "over_budget_ms")), std::stod(cell(1, "total_ms")) - 33.367, 0.002);
    EXPECT_EQ(cell(2, "frameCounter"), "11");
    EXPECT_EQ(cell(2, "audio_queued_frames"), "77");
    EXPECT_EQ(tableOf("out/run/gpu_frame_times.csv")[1], (std::vector<std::string>{"5", "1.500"}));
    const std::string summary = folder.read("out/run/summary.txt");
    EXPECT_TRUE(summary.starts_with("frames=2\n")) << summary;
    EXPECT_NE(summary.find("\ntop_worst_work_frames:\nframe,total_ms,"), summary.npos);
    EXPECT_FALSE(Perf_IsRecording());
}

TEST(Perf, AllocatesNothingBetweenRows) {
#if defined(__SANITIZE_ADDRESS__)
    const WorkFolder folder;
    const char* const arguments[] = {"vek", "--perf"};
    ASSERT_EQ(Perf_ParseOptions(2, arguments), 0);
    static bool isCounting;
    ASSERT_TRUE(__sanitizer_install_malloc_and_free_hooks([](const volatile void*, std::size_t) { s_allocations += isCounting; }, [](const volatile void*) {}));
    for (int frame = 0; frame < 300; ++frame) {
        Perf_BeginFrame({});
        isCounting = true;
        for (int slot = 0; slot < static_cast<int>(PerfSlot::Count); ++slot) { const PerfSection section(static_cast<PerfSlot>(slot)); }
        isCounting = false;
    }
    EXPECT_EQ(s_allocations, 0);
    isCounting = true;
    delete new int;
    isCounting = false;
    EXPECT_EQ(s_allocations, 1);  // proves that the counter works
    s_allocations = 0;
    Perf_Finish();
#else
    GTEST_SKIP() << "allocations are counted under the sanitizer";
#endif
}
