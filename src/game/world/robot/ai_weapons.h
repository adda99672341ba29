// Weapons of computer karts. They don't carry any, but fire one now and then near a player. Bosses follow a script (weapons/boss_weapons.h).
#pragma once
#include "game/engine/driver.h"

void AiWeapons_Tick();                     // once in each frame of a race
bool Robot_MayFire(const Driver& driver);  // true: the kart is driving, and nothing keeps it from firing
