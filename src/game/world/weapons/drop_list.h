// The list of dropped weapons: how many may lie on a track. Its records are in weapon_objects.h.
#pragma once

struct GameState;

void HomingList_Reset(GameState& game);  // at the start of a race; forgets how far the karts have come, too
