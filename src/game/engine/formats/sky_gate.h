// Checks the corners and depths of a sky's triangles.
#pragma once
#include "game/engine/formats/level_data.h"

// In both functions the lists of the sky must lie in the level.
bool SkyGate_IsSound(const LevelData& level, const Skybox& sky);  // true: every corner is a vertex of the sky, and every depth an entry of the ordering table
void SkyGate_Pass(const LevelData& level, const Skybox& sky);     // turns byte offsets into indexes; call only if `SkyGate_IsSound` is true
