// The sounds of the tracks: loops that grow louder towards the places that the level names, and what two tracks do by the ground below the karts.
#pragma once

struct GameState;

void Level_UpdateAmbience(GameState& game);  // once a race frame
