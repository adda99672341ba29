// The corners of a sky's triangles. Some discs number them, others have the way to each in bytes; the game gets numbers.
#pragma once
#include "game/engine/formats/level_data.h"

bool SkyGate_Pass(const LevelData& level, const Skybox& sky);  // its lists lie in the level; false: a corner leads astray
