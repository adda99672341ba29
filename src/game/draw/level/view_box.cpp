#include "game/draw/level/view_box.h"

#include "game/draw/level_stats.h"
#include "game/engine/view/view_setup.h"

SVec3 Box_Corner(const SVec3& boxMin, const SVec3& boxMax, u8 selector) {
    return {selector & 1 ? boxMax.x : boxMin.x, selector & 2 ? boxMax.y : boxMin.y, selector & 4 ? boxMax.z : boxMin.z};
}

static bool overlap(const SVec3& minA, const SVec3& maxA, const SVec3& minB, const SVec3& maxB) {
    return minA.x <= maxB.x && minB.x <= maxA.x && minA.y <= maxB.y && minB.y <= maxA.y && minA.z <= maxB.z && minB.z <= maxA.z;
}

static i32 nearestDepth(const SVec3& boxMin, const SVec3& boxMax) {
    const i16(&ahead)[3] = viewStore.matrix.m[2];
    const SVec3 corner = Box_Corner(boxMin, boxMax, u8((ahead[0] < 0) | (ahead[1] < 0) << 1 | (ahead[2] < 0) << 2));
    return i32((i64(ahead[0]) * corner.x + i64(ahead[1]) * corner.y + i64(ahead[2]) * corner.z) >> 12) + viewStore.matrix.t.z;
}

int LevelNode_Classify(const CollNode& node, i32 depthLimit) {
    const auto has = [&node](int bit) { return (node.flags >> bit & 1) != 0; };
    if (has(1)) return 4;
    if (has(5)) return 1;
    if (depthLimit < nearestDepth(node.boxMin, node.boxMax)) return FarNodeClass;
    if (has(7)) return 0;
    if (has(3)) return 3;
    return has(4) ? 2 : 1;
}

void Bsp_CollectOverlappingLeaf(const CollNode* nodes, const NodeQuery& query, u16 id, OverlappingNode*& out, const OverlappingNode* end) {
    constexpr u16 None = 0x8000, Number = 0x3FFF;
    if (id & None) return;
    if (query.visibleBits && !(query.visibleBits[id >> 5 & 511] >> (31 - id % 32) & 1)) return;
    const CollNode& node = nodes[id & Number];
    if (!overlap(node.boxMin, node.boxMax, query.boxMin, query.boxMax)) return;
    if (out == end) return LevelStats_NoteDroppedRecord();
    *out++ = {id, 0, node.boxMin, node.boxMax};
}
