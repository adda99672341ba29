// Measures commands of the console's geometry unit, and the store of precise screen positions.
#include "psx/gte/pgeo.h"
#include <benchmark/benchmark.h>
#include <random>
#include <vector>

namespace {

constexpr int Triangles = 20000;

struct Triangle {
    i16 corner[3][3];
};

std::vector<Triangle> makeTriangles() {
    // The fixed seed gives the same triangles to every benchmark and every run, which keeps
    // results comparable.
    std::mt19937 random{7};
    // Returns a value from centre - spread / 2 up to, but not including, centre + spread / 2 for
    // an even spread. The spread must be above 0, as it is a divisor.
    auto near = [&random](i32 centre, i32 spread) { return i16(centre + i32(random() % u32(spread)) - spread / 2); };
    std::vector<Triangle> triangles(Triangles);
    for (Triangle& t : triangles) {
        // Depths of centres run from 500 to 9,499. A corner differs by at most 150, so z stays at
        // 350 or more.
        const i32 x = near(0, 4000), y = near(0, 2000), z = near(5000, 9000);
        for (auto& [vx, vy, vz] : t.corner) {
            vx = near(x, 300);
            vy = near(y, 300);
            vz = near(z, 300);
        }
    }
    return triangles;
}

void loadView(i32 mode) {
    // Clears all registers first, so nothing that an earlier benchmark calculated remains.
    gte = {};
    gte.rt = {{{3900, -200, 1200}, {150, 2300, 80}, {-1200, 60, 3900}}, 0};
    gte.tr[2] = 200;
    // The screen offsets have 16 fraction bits; (256, 108) is the middle of a picture of 512 x
    // 216.
    gte.ofx = 256 << 16;
    gte.ofy = 108 << 16;
    gte.h = 256;
    // The average is the scaled sum of the depths divided by 4096, so 1365 stands for about a
    // third and 1024 for a quarter. Three depths of 3,000 give 9,000 * 1365 / 4096 = 2,999.
    gte.zsf3 = 1365;
    gte.zsf4 = 1024;
    PgeoMode = mode;
    PrecisionCache_BeginFrame();
}

// Runs `body` once per triangle, with the corners in the three input vectors. Loading them is part
// of the measured time. Other registers keep their values from one triangle to the next, so a body
// must set any further input that it wants to vary.
template <class Body> void forTriangles(benchmark::State& state, i32 mode, Body body) {
    const std::vector<Triangle> triangles = makeTriangles();
    loadView(mode);
    for (auto _ : state) {
        for (const Triangle& t : triangles) {
            for (int i = 0; i < 3; i++) gte.v[i] = {t.corner[i][0], t.corner[i][1], t.corner[i][2], 0};
            body();
        }
        // Counts the registers as used, so the compiler can't drop the calculations.
        benchmark::DoNotOptimize(gte);
    }
    state.SetItemsProcessed(state.iterations() * Triangles);
    // The mode is global; later benchmarks must not inherit it.
    PgeoMode = 0;
}

void Gte_TripleTransforms(benchmark::State& state) {
    forTriangles(state, i32(state.range(0)), [] { Gte_Execute(GteCommand::RTPT); });
}
BENCHMARK(Gte_TripleTransforms)->ArgName("precise")->Arg(0)->Arg(2)->Arg(3)->Unit(benchmark::kMicrosecond);

void Gte_SingleTransforms(benchmark::State& state) {
    forTriangles(state, 0, [] { Gte_Execute(GteCommand::RTPS); });
}
BENCHMARK(Gte_SingleTransforms)->Unit(benchmark::kMicrosecond);

void Gte_Clips(benchmark::State& state) {
    forTriangles(state, 0, [] {
        // No transform runs here, so this line gives the command an input that changes with the
        // triangle: x of the first corner, in the upper half of the word.
        gte.sxy[0].word = u32(gte.v[0].x) << 16;
        Gte_Execute(GteCommand::NCLIP);
    });
}
BENCHMARK(Gte_Clips)->Unit(benchmark::kMicrosecond);

void Gte_Averages(benchmark::State& state) {
    forTriangles(state, 0, [] {
        // Likewise varies one of the depths that are averaged. z is positive here, so the unsigned
        // type keeps its value.
        gte.sz[1] = u16(gte.v[0].z);
        Gte_Execute(GteCommand::AVSZ3);
    });
}
BENCHMARK(Gte_Averages)->Unit(benchmark::kMicrosecond);

void Gte_Rotations(benchmark::State& state) {
    forTriangles(state, 0, [] { Gte_Execute(GteCommand::RotateV0); });
}
BENCHMARK(Gte_Rotations)->Unit(benchmark::kMicrosecond);

// Projects a triangle, tests which side faces the camera, and calculates its mean depth.
void Gte_WholeTriangles(benchmark::State& state) {
    forTriangles(state, i32(state.range(0)), [] {
        Gte_Execute(GteCommand::RTPT);
        Gte_Execute(GteCommand::NCLIP);
        Gte_Execute(GteCommand::AVSZ3);
    });
}
BENCHMARK(Gte_WholeTriangles)->ArgName("precise")->Arg(0)->Arg(2)->Unit(benchmark::kMicrosecond);

// range(0): 1 for packets inside the window of `PrecisionCache_SetWindow`, 0 for others
void Precise_LookUps(benchmark::State& state) {
    // Serves only as a source of addresses, by which positions are stored and found; this function
    // never fills in the packets.
    static u32 packets[Triangles];
    if (state.range(0)) PrecisionCache_SetWindow(packets, sizeof packets);
    const int count = state.range(0) ? Triangles : 16000;
    u64 found = 0;
    for (auto _ : state) {
        PrecisionCache_BeginFrame();
        for (int i = 0; i < count; i++) PrecisionCache_StoreXY(&packets[i], 1, 2, 3, u32(i));
        for (int i = 0; i < count; i++) found += PrecisionCache_FindXY(&packets[i], u32(i)) != nullptr;
    }
    // Every position must be found again with the same address and word, so the total has to be
    // iterations times count. Testing it after the loop keeps the test out of the time.
    if (found != u64(state.iterations()) * u64(count)) state.SkipWithError("a position was lost");
    state.SetItemsProcessed(state.iterations() * count);
    // Removes the window, which would otherwise still point at this array in later benchmarks.
    PrecisionCache_SetWindow(nullptr, 0);
}
BENCHMARK(Precise_LookUps)->ArgName("window")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

}  // namespace
