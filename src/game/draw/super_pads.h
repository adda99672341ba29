// Makes super turbo pads cyan, if the option is on.
#pragma once

struct LevelHeader;

void Level_RecolourSuperPads(LevelHeader& level);
