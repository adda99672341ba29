/*
 * Checks how data packages are kept on disk for each room, and how the names taken from them stay
 * within a memory limit. The store remembers the room entered last, and save, load and get_path
 * then refer to that room, so the order of enterRoom calls decides what a test sees. RoomNames
 * gets such a store, learns from the room info which packages are missing and takes the answers
 * one by one. The tests lower the public limits mostOfRooms and most, so that small packages are
 * enough to reach them.
 */
#include "ap/session/data_package.h"
#include "ap/session/room_names.h"
#include "core/files.h"
#include "tests/support/places.h"
#include <filesystem>
#include <gtest/gtest.h>
#include <malloc.h>
#include <nlohmann/json.hpp>

TEST(DataPackageStore, NamesItsFiles) {
    const DefaultDataPackageStore store("/c");
    // An empty path means that the name is refused. Forbidden characters are dropped from a game's
    // name, so "A: B/C" becomes "A BC", but a checksum with a slash is refused as a whole. Windows
    // device names are refused even with an extension, as in "com3.x", while COM0 and "console"
    // only resemble them.
    const struct {
        const char *game, *checksum, *path;
    } cases[] = {
        {"Game", "", "/c/Game.json"},
        {"Game", "abc", "/c/Game/abc.json"},
        {"A: B/C", "abc", "/c/A BC/abc.json"},
        {"../x", "abc", "/c/..x/abc.json"},
        {"?:", "abc", ""},
        {"Game", "a/b", ""},
        {"Game", "..", ""},
        {"..", "abc", ""},
        {"CON", "abc", ""},
        {"com3.x", "abc", ""},
        {"Game.", "abc", ""},
        {"Ga\nme", "abc", ""},
        {"nul .txt", "", ""},
        {"COM0", "", "/c/COM0.json"},
        {"console", "", "/c/console.json"},
    };
    for (const auto& c : cases) EXPECT_EQ(store.get_path(c.game, c.checksum), c.path) << c.game;
}

TEST(DataPackageStore, KeepsTheRoomsThatWereEnteredLast) {
    namespace fs = std::filesystem;
    const ScratchFolder folder;
    DefaultDataPackageStore store(folder.path());
    // Looking into a room also enters it, so each call changes which room is current and counts as
    // a visit.
    const auto isKept = [&](int room) {
        nlohmann::json found;
        store.enterRoom(std::to_string(room));
        return store.load("Game", "sum", found);
    };
    // A folder that belongs to no room must survive the clearing of old rooms.
    fs::create_directory(folder / "other");
    for (int room = 0; room < 25; ++room) {
        store.enterRoom(std::to_string(room));
        EXPECT_TRUE(store.save("Game", {{"checksum", "sum"}}));
        EXPECT_TRUE(isKept(room));
        // The package lies two levels below the room's folder. The path must be taken before
        // isKept(0) below makes room 0 the current one.
        const fs::path own = fs::path(store.get_path("Game", "sum")).parent_path().parent_path();
        // Sets distinct ages without waiting: room 1 seems 99 hours old and room 24 only 76. Room
        // 0 is entered again each time, so it stays although it was made first.
        fs::last_write_time(own, fs::file_time_type::clock::now() - std::chrono::hours(100 - room));
        EXPECT_TRUE(isKept(0)) << "after " << room;
    }
    // With room 0 renewed, room 1 is the one entered longest ago.
    EXPECT_FALSE(isKept(1));
    EXPECT_TRUE(isKept(24));
    EXPECT_TRUE(fs::exists(folder / "other"));
}

TEST(DataPackageStore, KeepsOnePackageOfAGameAndSoMuchOfAllRooms) {
    const ScratchFolder folder;
    DefaultDataPackageStore store(folder.path());
    nlohmann::json found;
    store.enterRoom("room");
    for (const char* const checksum : {"old", "new"}) EXPECT_TRUE(store.save("Game", {{"checksum", checksum}}));
    EXPECT_TRUE(store.load("Game", "new", found));
    EXPECT_FALSE(store.load("Game", "old", found));

    store.mostOfRooms = 12'000;  // enough for one package but not for two, because each counts as more than 8192 bytes
    // The package is found only in the room that saved it, and merely entering another room
    // doesn't push it out.
    for (const char* const room : {"next", "room"}) {
        store.enterRoom(room);
        EXPECT_EQ(store.load("Game", "new", found), std::string(room) == "room") << room;
    }
    // The loop ended in "room", so the second package goes into the same room. There the older one
    // has to give way, not the one just written.
    EXPECT_TRUE(store.save("Other", {{"checksum", "new"}}));
    EXPECT_TRUE(store.load("Other", "new", found));
    store.enterRoom("room");
    EXPECT_FALSE(store.load("Game", "new", found));
}

// Being weak, the symbol has a null address unless a sanitizer's runtime is linked in, which is
// why the function tests it before the call.
extern "C" [[gnu::weak]] std::size_t __sanitizer_get_current_allocated_bytes();
static std::size_t bytesInUse() {
    if (__sanitizer_get_current_allocated_bytes) return __sanitizer_get_current_allocated_bytes();
    // Large blocks are mapped separately by glibc and are counted only in hblkhd, so uordblks
    // alone could miss a string of 1 MiB.
    const auto all = mallinfo2();
    return all.uordblks + all.hblkhd;
}

TEST(DataPackageStore, WritesImmediatelyAndKeepsNothingInMemory) {
    const ScratchFolder folder;
    DefaultDataPackageStore store(folder.path());
    const nlohmann::json package = {{"checksum", "sum"}, {"names", std::string(1 << 20, 'a')}};
    const std::size_t before = bytesInUse();
    nlohmann::json found;
    for (int i = 0; i < 20; ++i) EXPECT_TRUE(store.save("Game", package));
    EXPECT_TRUE(File_IsRegular(store.get_path("Game", "sum"))) << "otherwise the program's end would have to wait for the file";
    EXPECT_TRUE(store.load("Game", "sum", found));
    // Frees the loaded copy, which would otherwise count as memory kept by the store. A single
    // package left over from the 20 saves would already exceed the limit below.
    found = {};
    EXPECT_LT(bytesInUse(), before + package["names"].get_ref<const std::string&>().size());
}

TEST(RoomNames, TakeOnlySoMuchMemoryForAllThatAreStillUsed) {
    using json = nlohmann::json;
    const ScratchFolder folder;
    RoomNames names(std::make_shared<DefaultDataPackageStore>(folder.path()));
    names.most = 10'000;
    const auto packageOf = [](int entries, const char* checksum) {
        json items = json::object();
        for (int i = 0; i < entries; ++i) items["Item " + std::to_string(i)] = i;
        return json{{"checksum", checksum}, {"item_name_to_id", items}, {"location_name_to_id", json::object()}};
    };
    const auto answer = [&](const char* game, int entries, const char* checksum = "sum") {
        return names.readDataPackage({{"games", {{game, packageOf(entries, checksum)}}}});
    };
    const auto enter = [&](const char* seed, const char* sumOfA = "sum") {
        const json checksums{{"A", sumOfA}, {"B", "sum"}, {"C", "sum"}, {"Archipelago", "sum"}};
        return names.readRoomInfo("server", {{"seed_name", seed}, {"games", {"A", "B", "C"}}, {"datapackage_checksums", checksums}});
    };
    // Three games are listed, and the fourth missing package is Archipelago, which appears only
    // among the checksums.
    EXPECT_EQ(enter("one").missing.size(), 4u);
    // Holding this result keeps the names of A alive, and they count towards the limit until it is
    // cleared near the end.
    NamesNews used = answer("A", 200);
    EXPECT_EQ(used.games["A"]->items.size(), 200u);
    const NamesNews tooMuch = answer("B", 200);
    EXPECT_TRUE(tooMuch.isFull);
    EXPECT_TRUE(tooMuch.games.empty());
    EXPECT_EQ(answer("C", 90).games["C"]->items.size(), 90u) << "what still fits in";
    const NamesNews again = enter("one");
    EXPECT_FALSE(again.isOtherRoom);
    EXPECT_EQ(again.missing, std::vector<std::string>{"Archipelago"}) << "what was too much is not asked for again";

    EXPECT_EQ(enter("one", "other").missing.front(), "A");
    EXPECT_TRUE(answer("A", 250, "other").isFull) << "the old names of A are still used";
    EXPECT_TRUE(enter("two").isOtherRoom);
    EXPECT_TRUE(answer("B", 200).isFull) << "so are those of the room before";
    // Releases the last hold on the old names of A, so the same 200 entries of B that were refused
    // twice now fit.
    used = {};
    EXPECT_TRUE(enter("three").isOtherRoom);
    EXPECT_EQ(answer("B", 200).games["B"]->items.size(), 200u);
}

TEST(RoomNames, AreFoundByTheirIds) {
    // Spam and Toast share id 7. The JSON object is sorted by key, so Toast comes later and is the
    // one found. The name of 400 characters is cut to 300.
    const NameTable names(nlohmann::json{{"Spam", 7}, {"Eggs", -3}, {"Ham", 1'000'000'000'000}, {"Toast", 7}, {std::string(400, 'x'), 8}, {"", 9}});
    const struct {
        i64 id;
        std::optional<std::string_view> name;
    } cases[] = {{7, "Toast"}, {-3, "Eggs"}, {1'000'000'000'000, "Ham"}, {9, ""}, {-4, {}}, {0, {}}, {INT64_MAX, {}}};
    // An empty name, as for id 9, is still a find and differs from the empty optional for an
    // unknown id.
    for (const auto& c : cases) EXPECT_EQ(names.find(c.id), c.name) << c.id;
    EXPECT_EQ(names.find(8)->size(), 300u);
    EXPECT_FALSE(NameTable().find(7));
}
