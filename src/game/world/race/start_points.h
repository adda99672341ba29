// Where karts appear in a level, at the start and after a fall.
#pragma once
#include "game/engine/driver.h"
#include "game/engine/formats/level_format.h"

const StartPosition& Grid_PlaceOf(const LevelHeader& level, const Driver& driver);

bool Block_IsFall(const LevelBlock& block);  // true: a kart on this block has fallen off

// block: Driver::quadUnder of this kart, may be null
void Driver_PlaceAtSpawn(Driver& driver, const LevelBlock* block);
