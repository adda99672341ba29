// The effect of hits on computer karts.
#pragma once
#include "game/engine/driver.h"

// type: HitKind, reason: HitReason. Returns 0 if the hit doesn't count. Call `Kart_AbsorbHit` first, since shields don't protect here.
int Robot_ApplyHit(Driver* driver, i32 type, Driver* attacker, i32 reason);
// newlyHit: false if the kart still reacts to an earlier hit, and so isn't slowed down twice
void Robot_OnHit(Driver* driver, i32 type, Driver* attacker, bool newlyHit);
