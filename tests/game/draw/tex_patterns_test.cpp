/*
 * Checks that animated textures copy the right source rectangles within video memory. A table with
 * a broken pattern before a working one is built by hand, and the mirror of video memory is read
 * after chosen frames.
 */
#include "game/draw/tex_patterns.h"
#include "psx/console_space.h"
#include "renderer/vram.h"

#include <cstring>
#include <gtest/gtest.h>

struct Table {
    u32 count;
    TexPattern broken;  // has an empty sequence
    TexPattern pattern;
    i16 sources[2][4];
    u8 sequence[4];
};

TEST(TexPatterns, CopyTheSourceOfTheirSequence) {
    Table& table = *static_cast<Table*>(Arena_Alloc(sizeof(Table)));
    LevelHeader& level = *static_cast<LevelHeader*>(Arena_Alloc(sizeof(LevelHeader)));
    level.texturePatterns = &table;
    table.count = 2;
    // Two target rectangles, at x = 0 and x = 8, and a sequence of three entries. A row of sources
    // has one position for each target.
    table.pattern = {{{0, 0, 2, 2}, {8, 0, 1, 1}}, 3, 1, 2, -1};
    const i16 sources[2][4] = {{100, 0, 200, 0}, {110, 0, 210, 0}};
    std::memcpy(table.sources, sources, sizeof sources);
    const u8 sequence[4] = {0, 1, 7};  // source 7 doesn't exist
    std::memcpy(table.sequence, sequence, sizeof sequence);
    // Each source pixel holds its own x, so a copied value tells where it came from.
    for (u16 x : {100, 110, 200, 210}) g_vramMirror[0][x] = x;

    struct Case {
        i32 frame;
        u16 first, second;
    };
    // An entry lasts two frames, so frames 1, 2, 4 and 6 use entries 0, 1, 2 and again 0. The
    // order matters: entry 2 names the missing source, so frame 4 must still show what frame 2
    // copied.
    for (const Case& c : {Case{1, 100, 200}, Case{2, 110, 210}, Case{4, 110, 210}, Case{6, 100, 200}}) {
        TexPatterns_Step(&level, c.frame);
        EXPECT_EQ(g_vramMirror[0][0], c.first) << c.frame;
        EXPECT_EQ(g_vramMirror[0][8], c.second) << c.frame;
    }
}
