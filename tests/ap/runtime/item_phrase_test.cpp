/*
 * Checks the sentence that names an item and its owner: its article, its letters, and how it is
 * shortened to 35 characters.
 */
#include "ap/runtime/item_phrase.h"
#include <gtest/gtest.h>

TEST(ItemPhrase, FitsAndNamesWhatLiesThere) {
    const std::string w30(30, 'w'), n21(21, 'n');
    // A long item alone gives 7 + 25 + 3 = 35 characters. With two long names both are cut: 5 + 10
    // + 3 + 3 + 11 + 3 = 35. The three dots then also replace the full stop.
    const struct {
        std::string item, player;
        bool isOwn;
        std::string phrase;
    } cases[] = {
        {"blue_key", "", true, "HAVE A BLUE_KEY."},
        {"  red  gem!! ", "", true, "HAVE A RED GEM!!."},
        {"Three Quenna", "", true, "HAVE THREE QUENNA."},
        {"10 Quenna", "", true, "HAVE 10 QUENNA."},
        {"Blue Key", "J\u00f6rg", false, "HAVE JORG'S BLUE KEY."},
        {w30, "", true, "HAVE A " + std::string(25, 'W') + "..."},
        {"Blue Key", "Ann", false, "HAVE ANN'S BLUE KEY."},
        {"Blue Key", "Unknown", false, ""},
        {"", "Ann", false, ""},
        {"Blue Key", n21, false, "HAVE " + std::string(15, 'N') + "...'S BLUE KEY."},
        {w30, n21, false, "HAVE " + std::string(10, 'N') + "...'S " + std::string(11, 'W') + "..."},
        {w30, "abcde", false, "HAVE ABCDE'S " + std::string(19, 'W') + "..."},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(ApText_BuildHavePhrase(c.item, c.player, c.isOwn), c.phrase);
        EXPECT_LE(c.phrase.size(), 35u);
    }
}
