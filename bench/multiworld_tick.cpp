// Measures the multiworld's share of a frame.
#include "ap/runtime/ap_runtime.h"
#include "ap/runtime/received_items.h"
#include "ap/session/session.h"
#include "bench/large_room.h"
#include "core/ids/game_mode.h"
#include "core/ids/item.h"
#include "core/ids/level.h"
#include "tests/ap/contract/seed_room.h"
#include "tests/support/fresh_game.h"

#include <benchmark/benchmark.h>

namespace {
// Member order matters: `seated` fills `room` from `made` while `server` is being initialised, so
// both must exist before it. The destructor's body ends the session while server and room are
// still alive.
struct FullSeed {
    const FreshLevel level{1, ids::Level::DustbowlGorge, ids::GameMode::Adventure};
    const seed::Made made = seed::Make(seed::Richest());
    ScriptedRoom room;
    ScriptedServer server;

    explicit FullSeed(bool isLarge = false) : server(seated(room, made, isLarge)) {
        Globals().loadStep = ids::LoadStep::None;
        ApSession_Reconnect(server.address(), "Player", "");
        while (!ApItems_AreComplete() || !ApSession_HasScoutInfo()) ApRuntime_Tick(Game());
        ApRuntime_Tick(Game());  // not measured: this frame may still have work left from joining
    }
    ~FullSeed() { ApSession_Teardown(); }

    // Returns the same room it fills, so the filling can happen inside the initialiser of
    // `server`.
    static ScriptedRoom& seated(ScriptedRoom& room, const seed::Made& made, bool isLarge) {
        seed::Seat(room, made, seed::Place(made));
        if (isLarge) large::Fill(room);
        return room;
    }
};
}  // namespace

static void Multiworld_Tick(benchmark::State& state) {
    // The constructor has already waited for items and scout info, so the loop doesn't measure the
    // joining.
    const FullSeed seed;
    for (auto _ : state) ApRuntime_Tick(Game());
    state.counters["locations"] = double(seed.made.checks.size());
}
BENCHMARK(Multiworld_Tick)->Unit(benchmark::kMicrosecond);

static void Multiworld_TickAfterACheck(benchmark::State& state) {
    const FullSeed seed;
    std::size_t next = 0;
    for (auto _ : state) {
        // Sending is not timed, only the tick that follows it. `next` wraps around, so locations
        // repeat when the seed has fewer checks than there are iterations.
        state.PauseTiming();
        ApSession_SendCheck(seed.made.checks[next++ % seed.made.checks.size()].location);
        state.ResumeTiming();
        ApRuntime_Tick(Game());
    }
}
BENCHMARK(Multiworld_TickAfterACheck)->Unit(benchmark::kMicrosecond)->Iterations(500);

// Measures the longest frame while joining, and after a message with 2,000 items and all checks of the slot.
static void Multiworld_LongestFrameOfALargeRoom(benchmark::State& state) {
    constexpr int Received = 2000, FramesAfter = 300;
    FullSeed seed(true);
    const auto frame = [] { ApRuntime_Tick(Game()); };
    for (auto _ : state) {
        ApSession_Teardown();
        ApSession_Reconnect(seed.server.address(), "Player", "");
        const double joining =
            large::LongestUntil(frame, [] { return ApItems_AreComplete() && ApSession_HasScoutInfo() && g_session.line.client->dataPackageValid(); });
        // The new items must continue at the index the session expects next; the wait below ends
        // only once that index has risen by exactly `Received`.
        const int held = int(g_session.items.next);
        const nlohmann::json items = large::ItemsFrom(held, Received, [](int i) { return ids::Items::id(i % ids::Items::TallyCount); });
        seed.server.sendAll(nlohmann::json::array({{{"cmd", "RoomUpdate"}, {"checked_locations", seed.made.locations()}}, items}).dump());
        int after = 0;
        // `++after` comes last in the condition, so it counts only frames in which all items have
        // arrived and none is waiting. The wait ends when the count reaches 301, so slow frames
        // shortly after the message are found too.
        const double playing =
            large::LongestUntil(frame, [&] { return g_session.items.next == held + Received && g_session.items.waiting.empty() && ++after > FramesAfter; });
        // The reported time is the slowest single frame, in seconds, and not the length of the
        // iteration.
        state.SetIterationTime(std::max(joining, playing));
        state.counters["joining_ms"] = joining * 1000;
        state.counters["collecting_ms"] = playing * 1000;
    }
}
BENCHMARK(Multiworld_LongestFrameOfALargeRoom)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(5);
