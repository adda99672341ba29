// The boxes of the level's tree: their corners, and the choice of the render list for the blocks in a box.
#pragma once
#include "game/engine/formats/level_format.h"

// Bits 0, 1 and 2 of `selector` take x, y and z from boxMax.
SVec3 Box_Corner(const SVec3& boxMin, const SVec3& boxMax, u8 selector);

// The class of a node's blocks, 0 to 5, chooses their render list. FarNodeClass: the node lies wholly beyond the depth limit. `LevelNode_Classify` uses the
// view that `Camera_LoadViewState` loaded last.
inline constexpr int FarNodeClass = 5;
int LevelNode_Classify(const CollNode& node, i32 depthLimit);
