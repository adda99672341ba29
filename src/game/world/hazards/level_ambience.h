// Background sounds of tracks: loops that get louder near places named by the level, and on two tracks sounds that depend on the ground.
#pragma once

struct GameState;

void Level_UpdateAmbience(GameState& game);  // once in each frame of a race
