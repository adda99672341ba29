// Measures the 24-bit tokens that link drawing packets.
#include "game/engine/picture/prims.h"
#include "psx/gpu/link_bridge.h"

#include <benchmark/benchmark.h>
#include <vector>

namespace {
struct SixRanges {  // as many ranges of memory as the game registers at every buffer swap
    std::vector<unsigned char> range[6];
    // Forgets the ranges of earlier benchmarks first. Each vector gets its full size before it is
    // registered, because resizing could move its memory.
    SixRanges() {
        PsxBridge_Reset();
        for (auto& r : range) {
            r.resize(0x20000);
            PsxBridge_RegisterRange("bench", r.data(), r.size());
        }
    }
    // The body runs before the vectors are freed, so the bridge is reset while their memory still
    // exists.
    ~SixRanges() { PsxBridge_Reset(); }
};
}  // namespace

static void Token_SameBuffer(benchmark::State& state) {
    const SixRanges ranges;
    std::size_t at = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(PsxBridge_TokenForHostPointer(ranges.range[4].data() + at));
        // The mask is the range's size minus one and keeps `at` inside: after 131,064 comes
        // 131,088, which wraps to 16.
        at = (at + 24) & 0x1FFFF;
    }
}
BENCHMARK(Token_SameBuffer);

static void Token_ChangingBuffer(benchmark::State& state) {
    const SixRanges ranges;
    std::size_t i = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(PsxBridge_TokenForHostPointer(ranges.range[i].data()));
        // Goes round the six ranges, so two calls in a row don't ask for the same one.
        i = i == 5 ? 0 : i + 1;
    }
}
BENCHMARK(Token_ChangingBuffer);

static void Token_BackToPointer(benchmark::State& state) {
    const SixRanges ranges;
    // Made once, before the loop, so only the way back is timed.
    const u32 token = PsxBridge_TokenForHostPointer(ranges.range[4].data() + 64);
    for (auto _ : state) benchmark::DoNotOptimize(PsxBridge_HostPointerForToken(token));
}
BENCHMARK(Token_BackToPointer);

static void Prim_PolyF4(benchmark::State& state) {
    static u32 memory[0x8000];
    PsxBridge_Reset();
    PsxBridge_RegisterRange("bench", memory, sizeof memory);
    PrimArena arena{};
    u32 entry = OtEnd;
    for (auto _ : state) {
        // Each packet overwrites the one before, so a long run doesn't leave `memory`.
        arena.cursor = memory;
        benchmark::DoNotOptimize(Prim_AddPolyF4(arena, &entry, 0x808080, 1, 2, 3, 4));
    }
    PsxBridge_Reset();
}
BENCHMARK(Prim_PolyF4);
