// Checks the corners of a sky's triangles. Some discs store vertex numbers, others byte offsets; afterwards they all are vertex numbers.
#pragma once
#include "game/engine/formats/level_data.h"

// In both functions the lists of the sky must lie in the level.
bool SkyGate_IsSound(const LevelData& level, const Skybox& sky);  // true: every corner is a vertex of the sky
void SkyGate_Pass(const LevelData& level, const Skybox& sky);     // sky: a sound one
