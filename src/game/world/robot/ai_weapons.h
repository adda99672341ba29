// How computer karts use weapons.
#pragma once
#include "game/engine/driver.h"

void AiWeapons_Tick();  // call once in each frame of a race
// true: a computer kart that races at speed, has no TNT crate on its head, and isn't held back by a hit or a clock weapon
bool Robot_MayFire(const Driver& driver);
