// The music of a race: the song of the level or of a mask, what announces the last lap, and the tune of the result.
#pragma once

struct GameState;

void RaceMusic_Update(GameState& game);  // every frame that is not paused
