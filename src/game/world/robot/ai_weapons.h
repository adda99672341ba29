// How computer karts use weapons. They carry none, but fire one now and then near a player. Bosses also use weapons by a script (weapons/boss_weapons.h).
#pragma once
#include "game/engine/driver.h"

void AiWeapons_Tick();                     // lets computer karts use weapons; call once in each frame of a race
bool Robot_MayFire(const Driver& driver);  // true: a computer kart that races at speed, and that no hit, crate or clock holds back
