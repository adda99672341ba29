// Prepares every object for every view: in sight or not, which model of which detail, its rotation, light and place in the ordering table.
// What the views will show stands in GameState::instanceDrawList afterwards.
#pragma once

struct GameState;

void Instances_DrawPass(GameState& game);
