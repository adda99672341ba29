// Where karts appear in a level: on the grid at the start, and on the track after a fall.
#pragma once
#include "game/engine/driver.h"
#include "game/engine/formats/level_format.h"

const StartPosition& Grid_PlaceOf(const LevelHeader& level, const Driver& driver);

bool Block_IsFall(const LevelBlock& block);  // true: a kart on this block has fallen off and is put back on the track

// Puts a kart back on the track: at a free checkpoint, on `block` or on the grid. block: the last safe ground below the kart, null if there is none.
void Driver_PlaceAtSpawn(Driver& driver, const LevelBlock* block);
