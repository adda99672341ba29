// Chooses each view's visible objects, with their model, level of detail, rotation, light and place in the ordering table. Afterwards
// GameState::instanceDrawList holds these objects.
#pragma once

struct GameState;

void Instances_DrawPass(GameState& game);
