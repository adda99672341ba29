// The corners of a sky's triangles. Some discs number them, others have the way to each in bytes; the game gets numbers.
#pragma once
#include "game/engine/formats/level_data.h"

// Its lists lie in the level.
bool SkyGate_IsSound(const LevelData& level, const Skybox& sky);  // every corner is one of its vertices
void SkyGate_Pass(const LevelData& level, const Skybox& sky);     // a sound one
