// What happens to computer karts that are hit. weapons/hits.h has those of players, and calls this.
#pragma once
#include "game/engine/driver.h"

int Robot_ApplyHit(Driver* driver, i32 type, Driver* attacker, i32 reason);   // HitKind, HitReason
void Robot_OnHit(Driver* driver, i32 type, Driver* attacker, bool newlyHit);  // begins the reaction that its driving then plays
