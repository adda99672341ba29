/*
 * Checks how a custom track's title becomes a line the game's fonts can draw: accents go,
 * ligatures split, an unreadable byte becomes a question mark, other scripts vanish. A title with
 * nothing left becomes CUSTOM TRACK, and 700 letters are cut to 640.
 */
#include "game/world/race/track_names.h"

#include <gtest/gtest.h>

TEST(TrackNames, UseOnlyLettersOfTheGamesFont) {
    const struct {
        std::string title, line;
    } cases[] = {{"  Caf\u00e9 \u00c5ngstr\u00f6m ", "CAFE ANGSTROM"},
                 {"   ", "CUSTOM TRACK"},
                 {"", "CUSTOM TRACK"},
                 {"\ufb01sh 2", "FISH 2"},
                 {"bad \xFF text", "BAD ? TEXT"},
                 {"\u2605 Night \u2605 Circuit \u2605", "NIGHT CIRCUIT"},
                 {"\u30ec\u30fc\u30b9 2", "2"},
                 {"\u30ec\u30fc\u30b9", "CUSTOM TRACK"},
                 // the game's fonts have pictures of buttons in place of [ * ^ @
                 {"Stra\u00dfe [N] *\u00d8re^ @x", "STRASSE (N) -ORE- AX"},
                 {std::string(700, 'x'), std::string(640, 'X')}};
    for (const auto& c : cases) EXPECT_EQ(TrackNames_Normalise(c.title), c.line) << c.title;
}
