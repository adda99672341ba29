// Measures the time that `PerfSection` itself takes.
#include "core/perf.h"

#include <benchmark/benchmark.h>
#include <filesystem>

static void sections(benchmark::State& state) {
    for (auto _ : state) {
        // `inner` is nested and ends first, so one iteration costs two complete sections.
        const PerfSection outer(PerfSlot::DrawOtag);
        const PerfSection inner(PerfSlot::DrawOtagParse);
    }
}

static void PerfSectionsOff(benchmark::State& state) { sections(state); }
BENCHMARK(PerfSectionsOff);

static void PerfSectionsRecording(benchmark::State& state) {
    const std::string folder = std::filesystem::temp_directory_path() / "vek-perf-bench";
    const char* const arguments[] = {"vek", "--perf-dir", folder.c_str()};
    if (Perf_ParseOptions(3, arguments)) return state.SkipWithError("nothing can be recorded");
    // One frame is begun for the whole loop, so the cost of beginning and finishing it is not in
    // the result.
    Perf_BeginFrame({});
    sections(state);
    // Recording must end before its folder is deleted.
    Perf_FinishIfRecording();
    std::filesystem::remove_all(folder);
}
BENCHMARK(PerfSectionsRecording);
