// Measures how fast GPU packets are turned into data for the renderer, without an OpenGL driver.
#include "psx/fixed_blocks.h"
#include "psx/gte/gte.h"
#include "psx/gte/precision_cache.h"
#include "tests/psx/gpu/packet_list.h"

#include <array>
#include <benchmark/benchmark.h>

namespace {
// Adds quads like those of a level. The texture changes after every 64 quads; every tenth quad is half transparent.
void fillFrame(PacketList& list, int primitives) {
    for (int i = 0; i < primitives; ++i) {
        const int x = i * 7 % 480, y = i * 13 % 200;
        const u32 page = u32(8 + i / 64 % 8), code = i % 10 ? 0x3C : 0x3E;
        list.add({code << 24 | 0x808080, Xy(x, y), Uv(0, 0, 0x7800), 0x707070, Xy(x + 20, y), Uv(31, 0, page), 0x606060, Xy(x, y + 12), Uv(0, 31), 0x505050,
                  Xy(x + 20, y + 12), Uv(31, 31)});
        if (i % 4 == 0) list.add({});
    }
}

void storePrecisePositions(const PacketList& list, int primitives) {
    PrecisionCache_BeginFrame();
    PrecisionCache_SetWindow(list.first(), u32(list.used() * 4));
    const u32* packet = list.first();
    for (int i = 0; i < primitives; packet += 1 + (*packet >> 24))
        if (*packet >> 24) {
            for (int corner = 0; corner < 4; ++corner) PrecisionCache_StoreXY(&packet[2 + 3 * corner], 1, 1, 1000, packet[2 + 3 * corner]);
            ++i;
        }
}

// range(0): number of quads; range(1): `PgeoMode`
void decodeFrame(benchmark::State& state) {
    const int primitives = int(state.range(0));
    PacketList list(FixedBlock_As<std::array<u32, 0x100000>, fixed_blocks::Primitives>());
    PacketList_ShowPicture();
    fillFrame(list, primitives);
    PgeoMode = i32(state.range(1));
    storePrecisePositions(list, primitives);
    Gpu_SetPrimBufferBounds(0, nullptr, nullptr);
    Gpu_SetPrimBufferBounds(0, list.first(), list.end());
    for (auto _ : state) {
        ParsePrimitivesLinkedList(list.first(), 0);
        DrawPendingSplits(0);
    }
    PgeoMode = 0;
    state.counters["packets/s"] = benchmark::Counter(double(primitives) * double(state.iterations()), benchmark::Counter::kIsRate);
}
}  // namespace
BENCHMARK(decodeFrame)->Args({20000, 0})->Args({20000, 2})->Unit(benchmark::kMillisecond);
