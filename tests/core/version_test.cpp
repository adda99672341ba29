/*
 * Checks that a version is three or four dotted numbers after an optional v, with 0 for a missing
 * fourth.
 */
#include "core/version.h"

#include <gtest/gtest.h>

TEST(Version, ThreeOrFourNumbers) {
    VersionParts parts;
    EXPECT_TRUE(Version_Parse("v1.21.2", parts));
    EXPECT_EQ(parts, (VersionParts{1, 21, 2, 0}));
    // The fourth number keeps its first nine digits.
    EXPECT_TRUE(Version_Parse("V1.2.3.12345678901", parts));
    EXPECT_EQ(parts, (VersionParts{1, 2, 3, 123456789}));
    for (const char* bad : {"", "v", "1.2", "1.2.", "1..3", "1.2.3.", "1.2.3.4.5", "1.2.3-beta", " 1.2.3", "vv1.2.3"})
        EXPECT_FALSE(Version_Parse(bad, parts)) << bad;
}
