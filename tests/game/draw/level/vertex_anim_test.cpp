/*
 * Checks the animation of level vertices by calling the update functions for chosen frames and
 * reading the vertices back. One test covers records that move a vertex around its origin or pulse
 * its light, the other a table of values written into the second colour. In both, a bit mask of
 * visible vertices decides which of them are touched.
 */
#include "game/draw/level/vertex_anim.h"

#include "tests/support/fresh_game.h"

#include <gtest/gtest.h>

TEST(VertexAnim, WaterCirclesAndLightsPulse) {
    const FreshGame game;
    LevelVertex* const vertices = static_cast<LevelVertex*>(AllocMem(3 * sizeof(LevelVertex)));
    for (int i = 0; i < 3; ++i) vertices[i] = {{7, 8, 9}, 0, 1, 2};
    constexpr u16 Pulses = 1 << 14, Moves = 1 << 15;
    // The low bits of the flags shift the phase: with 1024 added, vertex 1 is at frame 0 where the
    // others are at frame 1024, a quarter turn later.
    const AnimatedVertex records[3] = {{&vertices[0], {100, 50, -100}, Moves, 0x808080},
                                       {&vertices[1], {100, 50, -100}, Pulses | 1024, 0x808080},
                                       {&vertices[2], {100, 50, -100}, Moves | Pulses, 0}};
    // Bits 0 and 1 are set, so vertex 2 counts as hidden and must keep its x of 7.
    const u32 firstTwo = 3;
    LevelAnim_UpdateAll(0, 3, records, &firstTwo);
    EXPECT_EQ(vertices[0].position.x, 100);
    EXPECT_EQ(vertices[0].position.z, -100 + 32);
    EXPECT_EQ(vertices[0].colour, 1u);
    EXPECT_EQ(vertices[1].position.x, 7);
    EXPECT_EQ(vertices[1].colour & 0xFF, 0x40u);  // at the crest of the wave the brightness is halved
    EXPECT_EQ(vertices[1].secondColour, vertices[1].colour);
    EXPECT_EQ(vertices[2].position.x, 7);

    // Without a mask vertex 2 is updated too. After a quarter turn the offset of 32 has gone from
    // z to x.
    LevelAnim_UpdateAll(1024, 3, records, nullptr);
    EXPECT_EQ(vertices[0].position.x, 100 + 32);
    EXPECT_EQ(vertices[2].position.x, 100 + 32);
}

TEST(VertexAnim, CycledValuesRunToTheNextInEighths) {
    const FreshGame game;
    // One more than the 32 bits of a mask word, so vertex 32 needs the second word.
    constexpr u32 Count = 33;
    LevelVertex* const vertices = static_cast<LevelVertex*>(AllocMem(Count * sizeof(LevelVertex)));
    u16* const values = static_cast<u16*>(AllocMem(CycleSteps * 2));
    // Even steps hold 16 and odd ones 48. A step lasts eight frames, so frame 4 gives (16 + 48) /
    // 2 = 32.
    for (int i = 0; i < CycleSteps; ++i) values[i] = u16(i % 2 ? 48 : 16);
    CycledVertex records[Count];
    for (u32 i = 0; i < Count; ++i) {
        vertices[i] = {};
        records[i] = {&vertices[i], values};
    }
    const u32 first[2] = {1, 0}, second[2] = {0, 1};
    const u32* const streams[2] = {first, second};
    const auto valueOf = [&](u32 vertex, u32 frame) {
        CycledVertices_Update(frame, Count, records, 0x100, {streams, 2});
        return int(vertices[vertex].secondColour) - 0x100;
    };
    EXPECT_EQ(valueOf(0, 0), 16);
    EXPECT_EQ(valueOf(0, 4), 32);
    EXPECT_EQ(valueOf(0, 8), 48);
    EXPECT_EQ(valueOf(32, 12), 32);         // vertex 32 is only visible in the second view
    EXPECT_EQ(valueOf(0, 8 * 27 + 4), 32);  // half-way from the last value back to the first
    EXPECT_EQ(valueOf(0, 8 * CycleSteps), 16);
    EXPECT_EQ(vertices[5].secondColour, 0u);  // vertex 5 is not visible in any view
}
