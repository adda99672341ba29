#include "game/draw/level/view_box.h"

#include <gtest/gtest.h>
#include <iterator>

TEST(ViewBox, OverlappingNodesAreCollected) {
    CollNode nodes[3] = {};
    for (int i = 0; i < 3; ++i) nodes[i].boxMin = {i16(100 * i), 0, 0}, nodes[i].boxMax = {i16(100 * i + 100), 10, 10};
    const u32 visible = 0xA0000000;  // the first and the third
    OverlappingNode found[1], *out = found;
    const NodeQuery query = {{150, 5, 5}, {200, 6, 6}, &visible};
    for (int id : {0, 1, 2, 0x8002}) Bsp_CollectOverlappingLeaf(nodes, query, u16(id), out, std::end(found));
    ASSERT_EQ(out - found, 1);
    EXPECT_EQ(found[0].id, 2);  // they touch at 200
    Bsp_CollectOverlappingLeaf(nodes, query, 2, out, std::end(found));
    EXPECT_EQ(out - found, 1);
}
