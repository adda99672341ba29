/*
 * Tests how a shortcut is told from ordinary driving by the jump between two numbered points of a
 * track, and which configuration lines belong to the shortcut rules.
 */
#include "ap/runtime/shortcut_rules.h"

#include <gtest/gtest.h>

TEST(ShortcutRules, KnowARoadFromALeapOverTheTrack) {
    // With 101 points a jump of 13, from 50 to 63, is still allowed and one of 14 is a skip, also
    // backward from 50 to 36. Level 8 allows 25, so 75 passes and 76 does not. From 100 to 2 the
    // count runs over the line and is short.
    const struct {
        const char* what;
        i32 level, points, from, to;
        bool isSkip;
    } cases[] = {
        {"the next ground", 0, 101, 50, 51, false},
        {"as far as the allowance", 0, 101, 50, 63, false},
        {"further", 0, 101, 50, 64, true},
        {"backward, too", 0, 101, 50, 36, true},
        {"over the line", 0, 101, 100, 2, false},
        {"to the line's point", 0, 101, 50, 0, false},
        {"to the last point at once", 0, 101, 80, 100, true},
        {"from the beginning", 0, 101, 5, 60, false},
        {"ground without a point", 0, 101, 255, 60, false},
        {"a quarter of Level 8", 8, 101, 50, 75, false},
        {"more of it", 8, 101, 50, 76, true},
        {"a track that runs close to itself", 12, 201, 140, 153, true},
        {"the same at its beginning", 12, 201, 40, 53, false},
        {"no track", 0, 1, 3, 60, false},
    };
    for (const auto& c : cases) EXPECT_EQ(ApShortcut_IsSkip(c.level, c.points, c.from, c.to), c.isSkip) << c.what;
}

TEST(ShortcutRules, TakeTheirOwnLinesOfTheConfiguration) {
    for (const char* line : {"shortcuts=forbidden", "shortcutless=0", "shortcut_capture=0", "allow_shortcut_switching=0", "shortcuts=allowed"})
        EXPECT_TRUE(ApShortcut_ConfigLine(line)) << line;
    EXPECT_FALSE(ApShortcut_ConfigLine("boost 3 off"));
}
