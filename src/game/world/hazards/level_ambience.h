// Background sounds of tracks.
#pragma once

struct GameState;

void Level_UpdateAmbience(GameState& game);  // call in each frame of a race that isn't paused
