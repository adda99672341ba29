// How many dropped weapons may lie on the track.
#pragma once

struct GameState;

void HomingList_Reset(GameState& game);  // at the start of a race; forgets how far the karts have come, too
