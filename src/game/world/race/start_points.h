// The positions at which karts appear in a level.
#pragma once
#include "game/engine/driver.h"
#include "game/engine/formats/level_format.h"

const StartPosition& Grid_PlaceOf(const LevelHeader& level, const Driver& driver);

bool Block_IsFall(const LevelBlock& block);  // true: a kart on this block has fallen off and is put back on the track

// Puts the kart at a free checkpoint, on the middle of `block`, or on its place on the grid. block: null if there is no ground.
void Driver_PlaceAtSpawn(Driver& driver, const LevelBlock* block);
