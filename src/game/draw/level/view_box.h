// The boxes of the level's tree: their corners, and the choice of the render list for the blocks in a box.
#pragma once
#include "game/engine/formats/level_format.h"

// one of the box's eight corners: bits 0, 1 and 2 of `selector` take x, y and z from boxMax, not from boxMin
SVec3 Box_Corner(const SVec3& boxMin, const SVec3& boxMax, u8 selector);

// The class of a node's blocks, 0 to 5, chooses their render list: list 2 n + 1 for class n, but list 10 for FarNodeClass, whose nodes lie wholly beyond the
// depth limit. `LevelNode_Classify` returns the class for the view that Camera_LoadViewState loaded last.
inline constexpr int FarNodeClass = 5;
int LevelNode_Classify(const CollNode& node, i32 depthLimit);
