// Measures what the multiworld session costs the game's thread.
#include "ap/session/seed_plan.h"
#include "ap/session/session.h"
#include "tests/ap/session/scripted_server.h"
#include <benchmark/benchmark.h>

namespace {

// The ids run without gaps from 35,011,000 to 35,013,999.
constexpr i64 FirstLocation = 35'011'000, Locations = 3000;

struct JoinedSession {
    ScriptedRoom room;
    ScriptedServer server;

    JoinedSession() : room(), server(prepared(room)) {
        // The session asks these global callbacks about the seed, so they are replaced before it
        // connects. They answer as if a matching seed were loaded and every room could be bound to
        // it.
        g_seedPlan.apply = [](const std::shared_ptr<SeedReading>&) {};
        g_seedPlan.isRejected = [] { return false; };
        g_seedPlan.isActive = g_seedPlan.isLoaded = [] { return true; };
        g_seedPlan.bindRoom = [](const std::string&, i32, i32, std::span<const i64>) { return true; };
        g_seedPlan.rules = [] {
            SeedRules rules;
            rules.banksQuenna = rules.hintsPads = true;
            return rules;
        };
        // The constructor returns only when the scouted items and the pad hint latch are known, so
        // the work of joining stays out of the measured frames.
        ApSession_Reconnect(server.address(), "ann", "");
        while (!ApSession_HasScoutInfo() || !ApSession_IsPadHintLatchKnown()) ApSession_Poll();
    }
    // A destructor's body runs before the members are destroyed, so the session ends while its
    // server and room still exist.
    ~JoinedSession() { ApSession_Teardown(); }

    static ScriptedRoom& prepared(ScriptedRoom& room) {
        room.slots = {{1, "ann"}};
        // Each location is both missing for ann and present in `placed`, under the same id; the
        // last value, 1, is the number of her slot.
        for (i64 i = FirstLocation; i < FirstLocation + Locations; ++i) {
            room.slots[0].missing.insert(i);
            room.placed[i] = {i, i, 1};
        }
        const nlohmann::json none = nlohmann::json::object();
        for (const char* game : {"Archipelago", "Velocity Edge Karts"}) room.packages[game] = {{"item_name_to_id", none}, {"location_name_to_id", none}};
        return room;
    }
};

void ApSession_FrameWithoutNews(benchmark::State& state) {
    const JoinedSession joined;
    for (auto _ : state) ApSession_Poll();
}
BENCHMARK(ApSession_FrameWithoutNews);

// One iteration asks about all 3,000 locations. Counting them as items gives the rate per
// question, and DoNotOptimize keeps the compiler from dropping the unused answers.
void ApSession_AskedForEveryLocation(benchmark::State& state) {
    const JoinedSession joined;
    for (auto _ : state)
        for (i64 i = FirstLocation; i < FirstLocation + Locations; ++i) benchmark::DoNotOptimize(ApSession_IsSlotLocation(i));
    state.SetItemsProcessed(state.iterations() * Locations);
}
BENCHMARK(ApSession_AskedForEveryLocation);

}  // namespace
