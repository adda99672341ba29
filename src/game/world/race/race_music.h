// The music of a race.
#pragma once

struct GameState;

void RaceMusic_Update(GameState& game);  // call in every frame without a pause
