// Draws the level's polygons that reach the near plane.
#pragma once
#include "game/draw/level/block_lists.h"

// Draws the polygons from the scratchpad's nearRecordBase to nearRecordCursor, and removes them. False: the packet memory is full.
bool NearList_Draw(const LevelPass& pass);
