// The end of a race, and the frames after it.
#pragma once

struct GameState;

void Race_OnFinish(GameState& game);
void Race_StepAfterFinish(GameState& game);  // once a frame until the player leaves
