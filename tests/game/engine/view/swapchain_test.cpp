/*
 * Checks the table on which a frame's drawing packets are hung: where the part of each view
 * begins, and that packets linked there reach the batch with the right clipping. Both tests set up
 * the primitive arena before the ordering buffers, then swap, which makes table 1 the one being
 * built.
 */
#include "game/engine/ordering_buffers.h"
#include "game/engine/picture/prims.h"
#include "game/engine/view/frame_buffers.h"
#include "game/engine/view/frame_submit.h"
#include "game/engine/view/swapchain.h"
#include "psx/gpu/draw_env_packet.h"
#include "psx/gpu/draw_library.h"
#include "psx/gpu/draw_splits.h"
#include "psx/gpu/gpu_state.h"
#include "psx/gpu/link_bridge.h"
#include "psx/gpu/packets.h"
#include "tests/support/fresh_game.h"

#include <gtest/gtest.h>

TEST(Swapchain, SharesTheTableAmongTheViews) {
    const FreshGame fresh(2);
    GameState& game = Game();
    PrimArena_UseLargeBuffers(game);
    OrderingBuffers_SetUp(game);
    game.displayBuffers[1].distortionMask = 3;
    EXPECT_EQ(game.displayBuffers[0].ordering.start.get(), OrderingBuffers_Get(2));
    Ot_SwapBuffers(game);
    ASSERT_EQ(game.buildIndex, 1);
    EXPECT_EQ(game.displayBuffers[1].distortionMask, 0) << "or a clock would copy a picture that nobody marked";
    const u32* const table = game.swapchainOt[1];
    // The parts of the views are 1024 words apart after the first six words: 6 for view 1, 1030
    // for view 0, 3078 for view 3.
    EXPECT_EQ(game.viewOt[0] - table, 1030);
    EXPECT_EQ(game.viewOt[1] - table, 6);
    EXPECT_EQ(game.viewOt[3] - table, 3078);
    EXPECT_EQ(game.textOtEntry - table, 1);
    // Entries link downwards, from 2053 to 2052, and entry 0 ends the list. Parsing therefore has
    // to start at the highest entry, as in the next test.
    EXPECT_EQ(PsxBridge_HostPointerForToken(table[2053]), table + 2052);
    EXPECT_TRUE(Ot_IsEndMarker(table[0]));
    char name[64];
    Gpu_RegionName(name, game.displayBuffers[1].primitives.start + 2);
    EXPECT_STREQ(name, "db1.prim+0x8");
    // The offset is in bytes and counts from the part of view 1, not from the start of the table.
    Gpu_RegionName(name, game.viewOt[1] + 1);
    EXPECT_STREQ(name, "pb1.ot+0x4");
    Gpu_RegionName(name, name);
    EXPECT_STREQ(name, "unknown");
    PsxBridge_Reset();
}

// The packets that the game has linked must reach the renderer's batch, and each view must be clipped to its part of the screen.
TEST(Swapchain, DrawsWhatTheGameLinked) {
    const FreshGame fresh(2);
    GameState& game = Game();
    PrimArena_UseLargeBuffers(game);
    OrderingBuffers_SetUp(game);
    for (int i = 0; i < 2; ++i) {
        const i16 top = i16(296 * i);
        game.displayBuffers[i].draw = {{0, top, 512, 216}, {0, top}, {}, 10, 1, 1, 0, {}, {}};
        game.displayBuffers[!i].display = {{0, top, 512, 216}, {}, {}, {}};
        game.viewRecords[i].y = i16(108 * i);
        game.viewRecords[i].width = 512;
        game.viewRecords[i].height = 108;
    }
    Ot_SwapBuffers(game);
    // The widths 8 and 9 tell the two views apart in the batch, where a rectangle takes six
    // vertices.
    for (int i = 0; i < 2; ++i) Prim_AddRectF4({0, 0, i16(8 + i), 8}, 0, game.viewOt[i] + 5, game.drawBuffer->primitives);
    Gpu_AddDrawEnvPackets(game);
    g_gpuState.draw = game.drawBuffer->draw;
    g_gpuState.display = game.displayBuffers[0].display;
    Gpu_ResetBatch();
    ParsePrimitivesLinkedList(game.swapchainOt[1] + Ot_EntryCount(2) - 1, 0);
    ASSERT_EQ(g_batch.splitCount, 2);
    EXPECT_EQ(g_batch.split[0].target, (VramRect{0, 296, 512, 108}));
    EXPECT_EQ(g_batch.split[1].target, (VramRect{0, 404, 512, 108}));
    EXPECT_EQ(g_batch.vertex[0].y, 0);
    EXPECT_EQ(g_batch.vertex[6].y, 108);
    EXPECT_EQ(g_batch.vertex[7].x, 9);
    Gpu_ResetBatch();
    g_gpuState = {};
    PsxBridge_Reset();
}
