// Marks the textures of super turbo pads when a level starts, for the option that makes these pads cyan. The renderer recolours marked textures.
#pragma once

struct LevelHeader;

void Level_RecolourSuperPads(LevelHeader& level);
