#include "ap/session/data_package.h"
#include "core/files.h"
#include "tests/support/places.h"
#include <filesystem>
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

TEST(DataPackageStore, NamesItsFiles) {
    const DefaultDataPackageStore store("/c");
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
    const auto isKept = [&](int room) {
        nlohmann::json found;
        store.enterRoom(std::to_string(room));
        return store.load("Game", "sum", found);
    };
    fs::create_directory(folder / "other");
    for (int room = 0; room < 25; ++room) {
        store.enterRoom(std::to_string(room));
        EXPECT_TRUE(store.save("Game", {{"checksum", "sum"}}));
        EXPECT_TRUE(isKept(room));
        const fs::path own = fs::path(store.get_path("Game", "sum")).parent_path().parent_path();
        fs::last_write_time(own, fs::file_time_type::clock::now() - std::chrono::hours(100 - room));
        EXPECT_TRUE(isKept(0)) << "after " << room;
    }
    EXPECT_FALSE(isKept(1));
    EXPECT_TRUE(isKept(24));
    EXPECT_TRUE(fs::exists(folder / "other"));
}
