/*
 * Checks that a reference stored in a level resolves only if the whole range it asks for lies
 * inside the level, whose length stands in the word before it.
 */
#include "game/engine/formats/level_format.h"
#include "tests/support/test_level.h"
#include <gtest/gtest.h>

TEST(LevelFormat, PartsLieInTheLevelOrAreNone) {
    LevelHeader* const level = TestLevel_Load();
    const u32 size = reinterpret_cast<u32*>(level)[-1];
    const LevelMesh* mesh = Level_Part(level, level->mesh);
    ASSERT_TRUE(mesh);
    EXPECT_TRUE(Level_Part(level, mesh->blocks, mesh->blockCount));
    EXPECT_FALSE(Level_Part(level, mesh->blocks, mesh->blockCount + size / sizeof(LevelBlock)));
    // Multiplying this count by the block size overflows 32 bits, which must not make it look
    // small.
    EXPECT_FALSE(Level_Part(level, mesh->blocks, 0xFFFFFFFFu));
    EXPECT_FALSE(Level_Part(level, level->background)) << "this level has none";

    const u32 start = PsxSpace_ToConsole(level);
    EXPECT_EQ(Level_Pointer(level, start + size - 8, 8), reinterpret_cast<u8*>(level) + size - 8);
    // start + 2 is misaligned, and start + size - 4 leaves only 4 of the 8 bytes.
    for (u32 word : {0u, start - 4, start + 2, start + size - 4, start + size, 0xFFFFFFF0u, 0x1000u}) EXPECT_FALSE(Level_Pointer(level, word, 8)) << word;
    reinterpret_cast<u32*>(level)[-1] = 0xFFFFFFFFu;  // the word before a level is its length, which is impossible now
    EXPECT_FALSE(Level_Part(level, level->mesh));
}
