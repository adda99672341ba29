// The longest frame while a room is joined whose 150 games have left their names on the disk, and while a room sends 32 MB of nothing. What counts is the
// time that the game's thread works.
#include "ap/session/seed_plan.h"
#include "ap/session/session.h"
#include "tests/ap/session/scripted_server.h"
#include "tests/support/places.h"
#include <benchmark/benchmark.h>
#include <cstdlib>
#include <ctime>

namespace {

constexpr int Games = 150, Items = 600, Locations = 900;
constexpr std::size_t LongestMessage = 32'000'000;

double secondsWorked() {
    timespec now;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return double(now.tv_sec) + double(now.tv_nsec) / 1e9;
}

nlohmann::json packageOf(int game) {
    nlohmann::json items = nlohmann::json::object(), locations = items;
    for (int i = 0; i < Items; ++i) items["Progressive thing " + std::to_string(i)] = game * 10'000 + i;
    for (int i = 0; i < Locations; ++i) locations["Behind the waterfall, chest " + std::to_string(i)] = game * 10'000 + i;
    nlohmann::json package = {{"item_name_to_id", items}, {"location_name_to_id", locations}};
    package["checksum"] = "sum";
    return package;
}

struct LargeRoom {
    ScratchFolder folder;
    ScriptedRoom room;
    ScriptedServer server;

    LargeRoom() : server(prepared()) {
        g_seedPlan.apply = [](const std::shared_ptr<SeedReading>&) {};
        g_seedPlan.isRejected = [] { return false; };
        g_seedPlan.isActive = g_seedPlan.isLoaded = [] { return true; };
        g_seedPlan.bindRoom = [](const std::string&, i32, i32, std::span<const i64>) { return true; };
        join();
    }
    ~LargeRoom() { ApSession_Teardown(); }

    ScriptedRoom& prepared() {
        setenv("XDG_CACHE_HOME", folder.path().c_str(), 1);
        room.slots = {{1, "ann"}};
        for (int i = 2; i <= Games; ++i) room.slots.push_back({i, "player " + std::to_string(i), "Game " + std::to_string(i)});
        room.packages = {{"Archipelago", packageOf(0)}, {"Velocity Edge Karts", packageOf(1)}};
        for (int i = 2; i <= Games; ++i) room.packages["Game " + std::to_string(i)] = packageOf(i);
        return room;
    }

    template <class Done> double longestPollUntil(Done done) {  // seconds
        double longest = 0;
        while (!done()) {
            const double start = secondsWorked();
            ApSession_Poll();
            longest = std::max(longest, secondsWorked() - start);
        }
        return longest;
    }
    double join() {
        ApSession_Reconnect(server.address(), "ann", "");
        return longestPollUntil([] { return ApSession_IsSlotConnected() && g_session.line.client->dataPackageValid(); });
    }
};

void Joining_150CachedGames(benchmark::State& state) {
    LargeRoom room;
    for (auto _ : state) {
        ApSession_Teardown();
        state.SetIterationTime(room.join());
    }
}
BENCHMARK(Joining_150CachedGames)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(5);

void Joining_LeavingThatRoom(benchmark::State& state) {
    LargeRoom room;
    for (auto _ : state) {
        const double start = secondsWorked();
        ApSession_Teardown();
        state.SetIterationTime(secondsWorked() - start);
        room.join();
    }
}
BENCHMARK(Joining_LeavingThatRoom)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(5);

void Joining_32MegabytesOfNothing(benchmark::State& state) {
    LargeRoom room;
    std::string nothing = "[{}";
    while (nothing.size() < LongestMessage - 4) nothing += ",{}";
    nothing += ']';
    for (auto _ : state) {
        const u32 before = ApSession_GetMessageCount();
        room.server.sendAll(nothing);
        room.server.sendAll(R"([{"cmd":"PrintJSON","data":[{"text":"after"}]}])");
        state.SetIterationTime(room.longestPollUntil([&] { return ApSession_GetMessageCount() > before; }));
    }
}
BENCHMARK(Joining_32MegabytesOfNothing)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(3);

}  // namespace
