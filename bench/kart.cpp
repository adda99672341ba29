// Measures one frame of eight driving karts.
#include "core/ids/pad.h"
#include "tests/support/kart_scene.h"
#include <benchmark/benchmark.h>

static void Kart_EightInOneFrame(benchmark::State& state) {
    KartScene scene(2, 8);
    // Ninety unmeasured frames get the karts moving, so the loop doesn't measure a standing start.
    for (int frame = 0; frame < 90; ++frame) {
        for (int i = 0; i < 8; ++i) scene.followLane(i, true);
        scene.step();
    }
    for (auto _ : state) {
        // Steering belongs to the test scene, not to the game's frame, so the clock stops while it
        // is worked out.
        state.PauseTiming();
        for (int i = 0; i < 8; ++i) scene.followLane(i, true);
        state.ResumeTiming();
        scene.step();
    }
}
BENCHMARK(Kart_EightInOneFrame)->Unit(benchmark::kMicrosecond);
