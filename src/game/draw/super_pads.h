// With the option for cyan super pads their textures are marked when a race starts. The renderer recolours what is marked.
#pragma once

struct LevelHeader;

void Level_RecolourSuperPads(LevelHeader& level);
