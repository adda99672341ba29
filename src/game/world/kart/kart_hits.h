// What happens to karts that are hit or meet another one.
#pragma once
#include "game/engine/driver.h"

int Kart_ApplyWeaponHit(Driver* driver, i32 type, Driver* attacker, i32 reason);  // of a computer-driven kart: HitKind, HitReason
void Kart_OnHit(Driver* driver, i32 type, Driver* attacker, bool newlyHit);       // begins the reaction that its driving then plays
void Kart_Bump(Driver* driver, Driver* other, bool fresh, bool withSound);        // what the other kart does to it by its touch
