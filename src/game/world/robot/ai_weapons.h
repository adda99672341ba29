// Computer karts hold no weapons: near a player they fire one now and then. Bosses follow a script (weapons/boss_weapons.h).
#pragma once
#include "game/engine/driver.h"

void AiWeapons_Tick();                     // once a frame of a race
bool Robot_MayFire(const Driver& driver);  // drives, and nothing is in its way
