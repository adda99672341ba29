// The bosses of the hubs, and the doors to their races.
#pragma once
#include "game/engine/instance.h"

bool BossDoor_IsName(const char (&name)[16]);
void BossDoor_Birth(Instance* instance);
bool BossDoor_Opens();     // true: the player has everything that this hub's door needs
bool BossDoor_IsBeaten();  // true: the boss's next race has nothing left to win
