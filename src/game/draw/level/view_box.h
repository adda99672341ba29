// Boxes of the level's tree, and in which render list their blocks go.
#pragma once
#include "game/engine/formats/level_format.h"

SVec3 Box_Corner(const SVec3& boxMin, const SVec3& boxMax, u8 selector);  // bits 0 to 2: the larger x, y, z

// 0 to 5. Blocks of class n are drawn by render list 2 n + 1, those of class 5 by list 10: all of the node lies beyond the depth limit, in the view
// that Camera_LoadViewState loaded last.
inline constexpr int FarNodeClass = 5;
int LevelNode_Classify(const CollNode& node, i32 depthLimit);
