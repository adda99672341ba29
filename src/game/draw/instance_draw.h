// Chooses a frame's visible instances and how they are drawn, and lists them in GameState::instanceDrawList.
#pragma once

struct GameState;

void Instances_DrawPass(GameState& game);
