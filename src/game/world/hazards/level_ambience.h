// Background sounds of tracks: sounds of certain places, which are louder near them, and on some tracks sounds of the ground under the karts.
#pragma once

struct GameState;

void Level_UpdateAmbience(GameState& game);  // call in each frame of a race that isn't paused
