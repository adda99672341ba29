/*
 * Computes the smallest depth of a box in the view and uses it, with the node's flags, to choose
 * the node's class.
 */
#include "game/draw/level/view_box.h"

#include "game/engine/view/view_setup.h"

SVec3 Box_Corner(const SVec3& boxMin, const SVec3& boxMax, u8 selector) {
    return {selector & 1 ? boxMax.x : boxMin.x, selector & 2 ? boxMax.y : boxMin.y, selector & 4 ? boxMax.z : boxMin.z};
}

static i32 nearestDepth(const SVec3& boxMin, const SVec3& boxMax) {
    const i16(&ahead)[3] = viewStore.matrix.m[2];
    // Where the view direction is negative, the larger coordinate gives the smaller depth.
    const SVec3 corner = Box_Corner(boxMin, boxMax, u8((ahead[0] < 0) | (ahead[1] < 0) << 1 | (ahead[2] < 0) << 2));
    return i32((i64(ahead[0]) * corner.x + i64(ahead[1]) * corner.y + i64(ahead[2]) * corner.z) >> 12) + viewStore.matrix.t.z;
}

int LevelNode_Classify(const CollNode& node, i32 depthLimit) {
    const auto has = [&node](int bit) { return (node.flags >> bit & 1) != 0; };
    // The first two tests come before the depth test, so nodes with these flags never get
    // FarNodeClass.
    if (has(1)) return 4;
    if (has(5)) return 1;
    if (depthLimit < nearestDepth(node.boxMin, node.boxMax)) return FarNodeClass;
    if (has(7)) return 0;
    if (has(3)) return 3;
    return has(4) ? 2 : 1;
}
