// Prepares every object for every view: visibility, model and level of detail, rotation, light and place in the ordering table. Afterwards
// GameState::instanceDrawList holds the visible objects.
#pragma once

struct GameState;

void Instances_DrawPass(GameState& game);
