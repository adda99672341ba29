// Background sounds of tracks: sounds that are louder near places named by the level, and on some tracks sounds of the ground under the karts.
#pragma once

struct GameState;

void Level_UpdateAmbience(GameState& game);  // once in each frame of a race
