/*
 * Builds the large room that the benchmarks join, and packets of items for it. `Fill` adds players
 * and spreads them over generated games, each with its own package of names. The caller must
 * already have put its own player into slot 1, because `Fill` only appends.
 */
#include "bench/large_room.h"
#include "tests/support/places.h"
#include <cstdlib>

using json = nlohmann::json;

static json packageOf(int game) {
    constexpr int Items = 600, Locations = 900;
    json items = json::object(), locations = json::object();
    // Ids start at game * 10,000, so item 5 of game 3 is 30,005. Ranges of different games can't
    // meet while the counts stay below 10,000.
    for (int i = 0; i < Items; ++i) items["Progressive thing " + std::to_string(i)] = game * 10'000 + i;
    for (int i = 0; i < Locations; ++i) locations["Behind the waterfall, chest " + std::to_string(i)] = game * 10'000 + i;
    return {{"checksum", "sum"}, {"item_name_to_id", items}, {"location_name_to_id", locations}};
}

void large::Fill(ScriptedRoom& room) {
    // Static, so all rooms share one cache folder and it exists until the program ends.
    static const ScratchFolder cache;
    setenv("XDG_CACHE_HOME", cache.path().c_str(), 1);
    room.keepCommands = false;
    // 2 + i % 149 gives games 2 to 150: player 148 plays Game 150 and player 149 plays Game 2.
    for (int i = 2; i <= Players; ++i) room.slots.push_back({i, "player " + std::to_string(i), "Game " + std::to_string(2 + i % (Games - 1))});
    for (int i = 2; i <= Games; ++i) room.packages["Game " + std::to_string(i)] = packageOf(i);
    // `emplace` keeps a package that the caller has already set.
    for (const char* const game : {"Archipelago", "Velocity Edge Karts"}) room.packages.emplace(game, packageOf(0));
}

json large::ItemsFrom(int index, int count, i64 (*itemAt)(int)) {
    json items = json::array();
    for (int i = 0; i < count; ++i) items.push_back({{"item", itemAt(i)}, {"location", i + 1}, {"player", 2 + i % (Players - 1)}, {"flags", i % 4}});
    return {{"cmd", "ReceivedItems"}, {"index", index}, {"items", items}};
}
