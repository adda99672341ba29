// Measures one frame of a race with eight computer karts.
#include "tests/support/robot_race.h"
#include <benchmark/benchmark.h>

static void Robots_EightInOneFrame(benchmark::State& state) {
    RobotRace race(1);
    while (race.frames < 400) race.step();
    for (auto _ : state) race.step();
}
BENCHMARK(Robots_EightInOneFrame)->Unit(benchmark::kMicrosecond)->Iterations(2000);
