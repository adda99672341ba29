// Measures how long the game needs to build a frame's packets for level and sky.
#include "psx/gte/pgeo.h"
#include "tests/support/level_scene.h"

#include <benchmark/benchmark.h>

namespace {
constexpr int Places = 16;

// range(0): level; range(1): `PgeoMode`
void levelFrame(benchmark::State& state) {
    LevelScene scene(int(state.range(0)), 1);
    PgeoMode = i32(state.range(1));
    int place = 0;
    i64 packets = 0;
    for (auto _ : state) {
        scene.follow(0, place++ % Places, Places);
        scene.build();
        packets += scene.game.drawBuffer->primitives.count;
    }
    PgeoMode = 0;
    state.counters["blocks"] = scene.level.mesh->blockCount;
    state.counters["packets"] = double(packets) / double(state.iterations());
}
}  // namespace
BENCHMARK(levelFrame)->ArgsProduct({{0, 1, 2, 3, 4, 5}, {2}})->Args({1, 0})->Unit(benchmark::kMicrosecond);
