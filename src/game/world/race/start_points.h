// Where a kart appears in a level.
#pragma once
#include "game/engine/driver.h"
#include "game/engine/formats/level_format.h"

const StartPosition& Grid_PlaceOf(const LevelHeader& level, const Driver& driver);

bool Block_IsFall(const LevelBlock& block);  // who gets onto it is carried back

// At its place on the grid, at a free point of the track near the block, or on the block's middle; the block may be null.
void Driver_PlaceAtSpawn(Driver& driver, const LevelBlock* block);
