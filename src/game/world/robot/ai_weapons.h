// How computer karts use weapons. They carry none, but fire one now and then near a player. Bosses also use weapons by a script (weapons/boss_weapons.h).
#pragma once
#include "game/engine/driver.h"

void AiWeapons_Tick();  // lets computer karts use weapons; call once in each frame of a race
// true: a computer kart that races at speed, has no TNT crate on its head, and isn't held back by a hit or a clock weapon
bool Robot_MayFire(const Driver& driver);
