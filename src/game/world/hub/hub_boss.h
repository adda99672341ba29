// The boss of each hub waits behind a door that rises for a player with enough trophies, in the first hub with all four keys.
#pragma once
#include "game/engine/instance.h"

bool BossDoor_IsName(const char (&name)[16]);
void BossDoor_Birth(Instance* instance);  // of the level: named "garage"
bool BossDoor_Opens();                    // of this hub: nothing is missing
bool BossDoor_IsBeaten();                 // its boss
