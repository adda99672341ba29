// Measures what the multiworld client costs the game's thread.
#include "ap/session/ap_client.h"
#include "ap/session/data_package.h"
#include "tests/ap/session/scripted_server.h"
#include <benchmark/benchmark.h>
#include <thread>

namespace {

// Keeps nothing: each load reports a miss and each save claims success, so a run can't start with
// packages that an earlier one left behind.
struct NoStore final : APDataPackageStore {
    bool load(const std::string&, const std::string&, nlohmann::json&) override { return false; }
    bool save(const std::string&, const nlohmann::json&) override { return true; }
};

// The order of the members matters: the server is built from the filled room, the client from the
// server's address, and destruction runs the other way round. The handlers capture `this`, so an
// object must stay where it was built.
struct Joined {
    ScriptedRoom room;
    ScriptedServer server;
    APClient client;
    std::size_t items = 0;

    Joined() : room(), server(prepared(room)), client("uuid", "Velocity Edge Karts", server.address(), "", std::make_shared<NoStore>()) {
        // The handlers are in place before the first poll, which is when messages start to be
        // handled. The slot is requested from inside the first one, once the room has introduced
        // itself.
        client.set_room_info_handler([this] { client.ConnectSlot("ann", "", 7, {"AP"}, {0, 6, 7}); });
        client.set_items_received_handler([this](const auto& list) { items += list.size(); });
        while (!client.dataPackageValid() || client.state() != APClient::State::SLOT_CONNECTED) client.poll();
    }

    // Fills the room and returns the same reference, so that the member initialiser can hand a
    // finished room to the server.
    static ScriptedRoom& prepared(ScriptedRoom& room) {
        room.slots = {{1, "ann"}};
        const nlohmann::json none = nlohmann::json::object();
        for (const char* game : {"Archipelago", "Velocity Edge Karts"}) room.packages[game] = {{"item_name_to_id", none}, {"location_name_to_id", none}};
        return room;
    }
};

void ApClient_IdlePoll(benchmark::State& state) {
    Joined joined;
    for (auto _ : state) joined.client.poll();
}
BENCHMARK(ApClient_IdlePoll);

void ApClient_Receive2000Items(benchmark::State& state) {
    Joined joined;
    nlohmann::json items = nlohmann::json::array();
    for (int i = 0; i < 2000; ++i)
        items.push_back({{"item", 35'000'000 + i}, {"location", 35'100'000 + i}, {"player", 1 + i % 40}, {"flags", i % 4}, {"class", "NetworkItem"}});
    // Built once, outside the timed part. The index is 0 each time, so the same text can be sent
    // again in every iteration as a list that starts from the beginning.
    const std::string packet = nlohmann::json::array({{{"cmd", "ReceivedItems"}, {"index", 0}, {"items", items}}}).dump();
    for (auto _ : state) {
        // The count keeps growing over the iterations, so arrival shows as a change from this
        // value, not as a fixed total.
        const std::size_t before = joined.items;
        joined.server.sendAll(packet);
        while (joined.items == before) {
            // Only the poll lies between the two clock readings; building and sending the packet
            // don't count.
            const auto start = std::chrono::steady_clock::now();
            joined.client.poll();
            state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
        }
    }
}
BENCHMARK(ApClient_Receive2000Items)->UseManualTime()->Unit(benchmark::kMicrosecond);

}  // namespace
