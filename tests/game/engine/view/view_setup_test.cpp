/*
 * Checks helpers that prepare the geometry registers and the scratch memory for drawing. Most
 * results are read back from the shared `gte` and `Scratch()`, so each test first fills in what
 * its calls depend on.
 */
#include "core/ids/geometry.h"
#include "game/engine/game_globals.h"
#include "game/engine/view/view_point.h"
#include "game/engine/view/view_setup.h"
#include <algorithm>
#include <gtest/gtest.h>

namespace {

TEST(ViewSetup, LoadsScreenAndMatrix) {
    CameraView view{};
    view.width = 512;
    view.height = 240;
    view.projectionDistance = 257;
    view.matrix = {{{1, 2, 3}, {4, 5, 6}, {7, 8, -9}}, 0, {10, 20, 30}};
    view.fadeCentre = {1, -1, 2};
    Camera_LoadViewState(view);
    // The screen centre has 16 fractional bits: 512 / 2 * 65536 across, and 240 / 2 * 65536 =
    // 7864320 down.
    EXPECT_EQ(gte.ofx, 0x1000000);
    EXPECT_EQ(gte.ofy, 7864320);
    EXPECT_EQ(gte.h, 257);
    EXPECT_EQ(gte.word(36), u32(-9));
    EXPECT_EQ(gte.tr[2], 30);
    // Half of 257, rounded up.
    EXPECT_EQ(Scratch().words[23], 129u);
    EXPECT_EQ(Scratch().words[27], 240u << 16 | 512);
    EXPECT_EQ(Scratch().words[102], 0xFFFF0001u);
    Gte_LoadViewRotation(view);
    EXPECT_EQ(gte.tr[2], 0);
}

TEST(ViewSetup, FindsPointsAheadAlsoOnALargeLevel) {
    CameraView view{};
    view.width = 512;
    view.height = 216;
    view.projectionDistance = 256;
    view.matrix.m[0][0] = view.matrix.m[1][1] = view.matrix.m[2][2] = 4096;
    view.position = {0, 0, 20000};
    EXPECT_TRUE(View_LoadAndProject(view, {0, 0, 21000}).valid);
    EXPECT_FALSE(View_LoadAndProject(view, {0, 0, 19000}).valid);
    // The distance of -40000 doesn't fit in 16 bits. Cut off, it would become 25536 and the point
    // would seem to be ahead.
    EXPECT_FALSE(View_LoadAndProject(view, {0, 0, -20000}).valid) << "far behind the camera";
}

TEST(ViewSetup, OrdersCornersOfQuads) {
    LevelScratch& scratch = Scratch().level;
    scratch.cornerOrders[0] = 0x18100800;  // the usual order of a quad's corners
    scratch.cornerOrders[5] = 0x10180008;  // the mirrored order
    // These bits select order 5 for quad 1, while those of quad 0 stay zero and select order 0.
    scratch.blockFlags = 5u << 13;
    VertexBlock& block = scratch.block[0];
    u8 points[4];
    EXPECT_EQ(Quad_CornerOrder(block, 0, points), 0x18100800u);
    EXPECT_TRUE(std::ranges::equal(points, std::array{0, 4, 5, 6}));
    Quad_CornerOrder(block, 1, points);
    EXPECT_TRUE(std::ranges::equal(points, std::array{1, 4, 7, 6}));
    EXPECT_EQ(block.quarterWord, 4u);
    EXPECT_EQ(scratch.quadOrient, 0x10180008u);
}

TEST(ViewSetup, TakesColoursFromModelOrScratch) {
    const u32 colours[128] = {1, 2, 3, 4};
    Scratch().words[80 + 3] = 99;
    EXPECT_EQ(Model_ColourWord(colours, 3 << 9), 4u);
    EXPECT_EQ(Model_ColourWord(colours, 3 << 9 | ModelCommand::LitColours), 99u);
    u32 corners[3];
    // The first colour has index 1 and comes from the model. The second has index 3, and the
    // lowest set bit sends it to the scratch, where 99 is.
    Model_LoadColourPair(corners, colours, 1 << 9 | 3 << 2 | 2);
    EXPECT_EQ(corners[1], 2u);
    EXPECT_EQ(corners[2], 99u);
}

}  // namespace
