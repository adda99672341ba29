// The bosses of the hubs. Each waits behind a door that rises for a player with enough trophies, in Prism Hollow with all four keys. A seed may ask for
// something else.
#pragma once
#include "game/engine/instance.h"

bool BossDoor_IsName(const char (&name)[16]);
void BossDoor_Birth(Instance* instance);  // makes an instance named "garage" the door of the hub's boss
bool BossDoor_Opens();                    // true: the player has everything that this hub's door needs
bool BossDoor_IsBeaten();                 // true: the race that this hub's boss offers now has nothing left to win
