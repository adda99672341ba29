// The music of a race: the song of the level or a mask, the signal for the last lap, and the tune of the result.
#pragma once

struct GameState;

void RaceMusic_Update(GameState& game);  // call in every frame without a pause
