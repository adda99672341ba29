// The pass at the near plane: cuts the polygons that cross it, which no other drawer could project.
#pragma once
#include "game/draw/level/block_lists.h"

// The polygons from the scratchpad's nearRecordBase to nearRecordCursor; forgets them. False when the packet memory is full.
bool NearList_Draw(const LevelPass& pass);
