// What happens to computer karts that are hit. weapons/hits.h has those of players.
#pragma once
#include "game/engine/driver.h"

int Kart_ApplyWeaponHit(Driver* driver, i32 type, Driver* attacker, i32 reason);  // HitKind, HitReason
void Kart_OnHit(Driver* driver, i32 type, Driver* attacker, bool newlyHit);       // begins the reaction that its driving then plays
