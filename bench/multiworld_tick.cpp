// What the multiworld costs a frame with a full seed: when nothing happens, and when a check has gone out.
#include "ap/runtime/ap_runtime.h"
#include "ap/runtime/received_items.h"
#include "ap/session/ap_session.h"
#include "core/ids/game_mode.h"
#include "core/ids/level.h"
#include "tests/ap/contract/seed_room.h"
#include "tests/support/fresh_game.h"

#include <benchmark/benchmark.h>

namespace {
struct FullSeed {
    const FreshLevel level{1, ids::Level::DustbowlGorge, ids::GameMode::Adventure};
    const seed::Made made = seed::Make(seed::Richest());
    ScriptedRoom room;
    ScriptedServer server;

    FullSeed() : server(seated(room, made)) {
        Globals().loadStep = ids::LoadStep::None;
        ApSession_Reconnect(server.address(), "Player", "");
        while (!ApItems_AreComplete() || !ApSession_HasScoutInfo()) ApRuntime_Tick(Game());
        ApRuntime_Tick(Game());  // the plan is compiled
    }
    ~FullSeed() { ApSession_Teardown(); }

    static ScriptedRoom& seated(ScriptedRoom& room, const seed::Made& made) {
        seed::Seat(room, made, seed::Place(made));
        return room;
    }
};
}  // namespace

static void Multiworld_Tick(benchmark::State& state) {
    const FullSeed seed;
    for (auto _ : state) ApRuntime_Tick(Game());
    state.counters["locations"] = double(seed.made.checks.size());
}
BENCHMARK(Multiworld_Tick)->Unit(benchmark::kMicrosecond);

static void Multiworld_TickAfterACheck(benchmark::State& state) {
    const FullSeed seed;
    std::size_t next = 0;
    for (auto _ : state) {
        state.PauseTiming();
        ApSession_SendCheck(seed.made.checks[next++ % seed.made.checks.size()].location);
        state.ResumeTiming();
        ApRuntime_Tick(Game());
    }
}
BENCHMARK(Multiworld_TickAfterACheck)->Unit(benchmark::kMicrosecond)->Iterations(500);
