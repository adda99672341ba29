// Marks the textures of super turbo pads when a race starts, for the option that makes them cyan. The renderer recolours marked textures.
#pragma once

struct LevelHeader;

void Level_RecolourSuperPads(LevelHeader& level);
