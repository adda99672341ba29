// Measures the game's thread while it joins, plays in and leaves a large multiworld room.
#include "ap/session/seed_plan.h"
#include "ap/session/session.h"
#include "bench/large_room.h"
#include "tests/support/places.h"
#include <benchmark/benchmark.h>
#include <numeric>

namespace {

constexpr int Checks = 5000, Evening = 1194;
constexpr std::size_t LongestMessage = 32'000'000;

// A room of 1,000 players, already joined when the constructor returns. `prepared` runs while
// `server` is being initialised and uses `room`, so `room` must stay declared before it.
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
    // Ends the session while the server still exists, because members are destroyed after this
    // body.
    ~LargeRoom() { ApSession_Teardown(); }

    ScriptedRoom& prepared() {
        room.slots = {{1, "ann"}};
        for (int i = 1; i <= Checks; ++i) {
            room.slots[0].missing.insert(i);
            // Each item belongs to another player: 2 + i % 999 runs from 2 to 1000, so check 998
            // goes to player 1000 and check 999 to player 2.
            room.placed[i] = {i, i, 2 + i % (large::Players - 1)};
        }
        // Comes after ann's slot is set, since it appends the others and the code here relies on
        // `slots[0]` being hers.
        large::Fill(room);
        return room;
    }

    // Returns the seconds of the slowest single frame, not the sum. `done` is tested before the
    // first frame, so the result is 0 if it already holds.
    template <class Done> double longestPollUntil(Done done) {
        const auto frame = [] {
            ApSession_Poll();
            // Takes items out as the game would; a benchmark that waits for an empty list of
            // waiting items depends on it.
            ApSession_TakeReceivedItems(32);
        };
        return large::LongestUntil(frame, done);
    }
    double join() {
        ApSession_Reconnect(server.address(), "ann", "");
        // Joining counts as finished only when both the scouted items and the names of all games
        // have arrived.
        return longestPollUntil([] { return ApSession_HasScoutInfo() && g_session.line.client->dataPackageValid(); });
    }
    // The whole vector becomes one JSON array, so all packets travel in a single message.
    void sendAll(const std::vector<nlohmann::json>& packets) { server.sendAll(nlohmann::json(packets).dump()); }
};

// The constructor has joined this room once before the loop, so the first, unmeasured join can
// fill the cache. Leaving isn't measured either.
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
        const double start = large::SecondsWorked();
        ApSession_Teardown();
        state.SetIterationTime(large::SecondsWorked() - start);
        // Joins again outside the measured time, so that the next iteration has a session to
        // leave.
        room.join();
    }
}
BENCHMARK(Joining_LeavingThatRoom)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(5);

// Returns the ids 1 to `count`, which are the first locations that `prepared` puts into the room.
std::vector<i64> firstChecks(int count) {
    std::vector<i64> locations(static_cast<std::size_t>(count));
    std::iota(locations.begin(), locations.end(), 1);
    return locations;
}

// An item's id is its place within this packet, starting at 0, whatever `index` says.
nlohmann::json itemsFrom(int index, int count) {
    return large::ItemsFrom(index, count, [](int i) { return i64(i); });
}

void Joining_CollectingEverything(benchmark::State& state) {
    constexpr int Received = 2000;
    LargeRoom room;
    for (auto _ : state) {
        ApSession_Teardown();
        // Starts from the longest frame of joining, so the result covers the join as well as the
        // collecting.
        double longest = room.join();
        room.sendAll({{{"cmd", "RoomUpdate"}, {"checked_locations", firstChecks(Checks)}}, itemsFrom(0, Received)});
        // It isn't enough that all 2,000 items have been received: they must also have been taken
        // from the waiting list.
        longest = std::max(longest, room.longestPollUntil([] { return g_session.items.next == Received && g_session.items.waiting.empty(); }));
        if (ApSession_GetCheckedLocationCount() != Checks) state.SkipWithError("not everything is collected");
        state.SetIterationTime(longest);
    }
}
BENCHMARK(Joining_CollectingEverything)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(5);

// Measures the longest frame while the program sends 1,194 checks again, because the room has returned to an older save.
void Joining_1194ChecksToldAgain(benchmark::State& state) {
    LargeRoom room;
    // Keeps the store of pending checks inside the scratch folder of this room.
    PendingStore_SetRoot(room.folder / "adventure");
    // Saved before any check is sent, so setting the room back makes it forget all 1,194.
    const ScriptedRoom::Save before = room.room.save();
    for (auto _ : state) {
        for (const i64 location : firstChecks(Evening)) ApSession_SendCheck(location);
        room.longestPollUntil([] { return ApSession_CountWaitingChecks() == 0; });
        room.room.setBack(before);
        ApSession_RenewLine();
        // Waits until the old connection is seen to be gone, so the measured part starts with the
        // renewed line.
        room.longestPollUntil([] { return !ApSession_IsSlotConnected(); });
        state.SetIterationTime(room.longestPollUntil([&] {
            // The server works on the room as well, so its set of checks is read under the lock.
            // Both conditions are needed: the room must know all checks again, and none may still
            // be waiting.
            const std::lock_guard guard(room.room.lock);
            return room.room.slots[0].checked.size() == Evening && ApSession_CountWaitingChecks() == 0;
        }));
    }
}
BENCHMARK(Joining_1194ChecksToldAgain)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(1);

// Sends about 5,000 packets in one message, and measures the longest frame until the last packet has been handled.
void flood(benchmark::State& state, const std::vector<nlohmann::json>& packets) {
    constexpr int Packets = 5000;
    LargeRoom room;
    PendingStore_SetRoot(room.folder / "adventure");
    // The session first sends 1,194 checks and waits until none is pending, so the flood meets a
    // slot that has already played.
    for (const i64 location : firstChecks(Evening)) ApSession_SendCheck(location);
    room.longestPollUntil([] { return ApSession_CountWaitingChecks() == 0; });
    std::vector<nlohmann::json> all;
    while (all.size() < Packets) all.insert(all.end(), packets.begin(), packets.end());
    // Packets are handled in order, so when this text is the latest message, everything before it
    // has been handled.
    all.push_back({{"cmd", "PrintJSON"}, {"data", {{{"text", "after"}}}}});
    for (auto _ : state) {
        const auto isDone = [] {
            const SessionMessage* const last = ApSession_GetMessage(ApSession_GetMessageCount());
            return last && last->text == "after";
        };
        // Removes the "after" of the previous iteration, which would end the wait at once. Until a
        // new message comes, the pointer in `isDone` may be null, hence its test.
        g_session.messages.clear();
        room.sendAll(all);
        state.SetIterationTime(room.longestPollUntil(isDone));
    }
}
// After item 0 the list continues at index 1, so a packet with index 9 leaves a gap. The two
// alternate 2,500 times.
void Flood_ItemsOutOfOrder(benchmark::State& state) { flood(state, {itemsFrom(0, 1), itemsFrom(9, 1)}); }
void Flood_RoomToken(benchmark::State& state) { flood(state, {{{"cmd", "SetReply"}, {"key", "vek_feed_room_v1:0_1"}, {"value", 5}}}); }
void Flood_PlayersInChat(benchmark::State& state) {
    const nlohmann::json unnamed = {{"type", "player_id"}, {"text", "999"}};
    // Each packet refers to a player 60 times, which makes 300,000 references in one message.
    flood(state, {{{"cmd", "PrintJSON"}, {"data", std::vector<nlohmann::json>(60, unnamed)}}});
}
BENCHMARK(Flood_ItemsOutOfOrder)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(1);
BENCHMARK(Flood_RoomToken)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(1);
BENCHMARK(Flood_PlayersInChat)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(1);

void Joining_32MegabytesOfNothing(benchmark::State& state) {
    LargeRoom room;
    // Grows by 3 characters at a time and stops at 31,999,998; the closing bracket makes
    // 31,999,999, just below the limit. That is over ten million empty packets.
    std::string nothing = "[{}";
    while (nothing.size() < LongestMessage - 4) nothing += ",{}";
    nothing += ']';
    for (auto _ : state) {
        const u32 before = ApSession_GetMessageCount();
        room.server.sendAll(nothing);
        // Sent second, so the message it causes shows that the long one has been dealt with.
        room.server.sendAll(R"([{"cmd":"PrintJSON","data":[{"text":"after"}]}])");
        state.SetIterationTime(room.longestPollUntil([&] { return ApSession_GetMessageCount() > before; }));
    }
}
BENCHMARK(Joining_32MegabytesOfNothing)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(3);

}  // namespace
