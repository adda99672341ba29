// Boxes of the level's tree: in which render list their blocks go, and which of them meet another box.
#pragma once
#include "game/engine/formats/level_format.h"

SVec3 Box_Corner(const SVec3& boxMin, const SVec3& boxMax, u8 selector);  // bits 0 to 2: the larger x, y, z

// 0 to 5. Blocks of class n are drawn by render list 2 n + 1, those of class 5 by list 10: all of the node lies beyond the depth limit, in the view
// that Camera_LoadViewState loaded last.
inline constexpr int FarNodeClass = 5;
int LevelNode_Classify(const CollNode& node, i32 depthLimit);

struct OverlappingNode {
    u16 id, zero;
    SVec3 boxMin, boxMax;
};
static_assert(sizeof(OverlappingNode) == 16);
struct NodeQuery {
    SVec3 boxMin, boxMax;
    const u32* visibleBits;  // by node, the first is the top bit; null: all are visible
};
// Appends the node when its box meets the query's. Ids with bit 15 set are none.
void Bsp_CollectOverlappingLeaf(const CollNode* nodes, const NodeQuery& query, u16 id, OverlappingNode*& out, const OverlappingNode* end);
