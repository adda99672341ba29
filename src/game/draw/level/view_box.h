// Boxes of the level's tree, and the render list for their blocks.
#pragma once
#include "game/engine/formats/level_format.h"

SVec3 Box_Corner(const SVec3& boxMin, const SVec3& boxMax, u8 selector);  // bits 0 to 2 choose the larger x, y and z

// Returns the class of a node's blocks, 0 to 5, for the view that Camera_LoadViewState loaded last. Render list 2 n + 1 draws the blocks of class n, except
// for class 5: its nodes lie beyond the depth limit as a whole, and render list 10 draws them.
inline constexpr int FarNodeClass = 5;
int LevelNode_Classify(const CollNode& node, i32 depthLimit);
