#include "ap/session/data_package.h"
#include <gtest/gtest.h>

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
