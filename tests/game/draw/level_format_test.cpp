/*
 * Checks how pointers inside a loaded level are resolved, and that those leading outside it give
 * null. The level comes from the test disc and is relocated here by hand, so its pointers are
 * console addresses.
 */
#include "game/draw/level_format.h"
#include "tests/support/test_disc.h"
#include "tests/tools/disc_reader.h"
#include <gtest/gtest.h>

namespace {
struct Loaded {  // a level of the test disc, as the loader leaves it
    LevelHeader* level;
    u32 size;
};
Loaded loadFirstLevel() {
    const ArchiveReader archive(DiscReader(TestDisc_Image()).file("BIGFILE.BIG").value());
    const std::span<const u8> file = archive.entry(1);
    u8* const buffer = g_console + 0x200000;
    std::memcpy(buffer, file.data(), file.size());
    // The file holds the size, the level itself, the length of the link table in bytes, and then
    // the table. A link is the offset of a word in the level that needs the level's address added.
    const u32 size = Reader_Get<u32>(file, 0), links = Reader_Get<u32>(file, 4 + size);
    for (u32 i = 0; i < links; i += 4) {
        u32 word;
        u8* const place = buffer + 4 + Reader_Get<u32>(file, 8 + size + i);
        std::memcpy(&word, place, 4);
        word += PsxSpace_ToConsole(buffer + 4);
        std::memcpy(place, &word, 4);
    }
    return {reinterpret_cast<LevelHeader*>(buffer + 4), size};
}
}  // namespace

TEST(LevelFormat, PartsLieInTheLevelOrAreNone) {
    const auto [level, size] = loadFirstLevel();
    const LevelMesh* mesh = Level_Part(level, level->mesh);
    ASSERT_TRUE(mesh);
    EXPECT_TRUE(Level_Part(level, mesh->blocks, mesh->blockCount));
    EXPECT_FALSE(Level_Part(level, mesh->blocks, mesh->blockCount + size / sizeof(LevelBlock)));
    // A count this large would overflow a 32-bit size if multiplied without care.
    EXPECT_FALSE(Level_Part(level, mesh->blocks, 0xFFFFFFFFu));
    EXPECT_FALSE(Level_Part(level, level->background)) << "this level has none";

    const u32 start = PsxSpace_ToConsole(level);
    EXPECT_EQ(Level_Pointer(level, start + size - 8, 8), reinterpret_cast<u8*>(level) + size - 8);
    // In order: null, before the level, misaligned, only 4 of the 8 bytes inside, just behind the
    // end, near the wrap of 32 bits, and a low address.
    for (u32 word : {0u, start - 4, start + 2, start + size - 4, start + size, 0xFFFFFFF0u, 0x1000u}) EXPECT_FALSE(Level_Pointer(level, word, 8)) << word;
    // The word in front of the level is its size, copied there with the file.
    reinterpret_cast<u32*>(level)[-1] = 0xFFFFFFFFu;  // a length that cannot be
    EXPECT_FALSE(Level_Part(level, level->mesh));
}
