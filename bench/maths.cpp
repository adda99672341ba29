// Measures the game's integer maths and random numbers.
#include "game/engine/fixed_math.h"
#include "game/engine/random.h"

#include <benchmark/benchmark.h>

namespace {
// The odd step of 37 keeps the input changing from one iteration to the next.
void BM_Sine(benchmark::State& state) {
    i32 angle = 0;
    for (auto _ : state) benchmark::DoNotOptimize(Math_Sin(angle += 37));
}
BENCHMARK(BM_Sine);

// `u32` wraps on overflow, so `value * 5 + 1` passes through all 2^32 values before it repeats: 1,
// 6, 31, 156 and so on.
void BM_SquareRoot(benchmark::State& state) {
    u32 value = 1;
    for (auto _ : state) benchmark::DoNotOptimize(Math_SquareRoot(value = value * 5 + 1));
}
BENCHMARK(BM_SquareRoot);

// One value gives three components of different size: 31 becomes 31, 3 and 0.
void BM_Length(benchmark::State& state) {
    i32 value = 1;
    for (auto _ : state) {
        value = value * 5 + 1;
        benchmark::DoNotOptimize(Math_LengthFixed(value, value >> 3, value >> 6));
    }
}
BENCHMARK(BM_Length);

void BM_Arctangent(benchmark::State& state) {
    i32 value = 1;
    for (auto _ : state) {
        value = value * 5 + 1;
        benchmark::DoNotOptimize(Math_Atan2(value, value >> 2));
    }
}
BENCHMARK(BM_Arctangent);

void BM_GameRandom(benchmark::State& state) {
    u32 words[2] = {1, 2};
    for (auto _ : state) benchmark::DoNotOptimize(GameRng_Step(words));
}
BENCHMARK(BM_GameRandom);
}  // namespace
