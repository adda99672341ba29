// The effect of hits on computer karts. For players' karts see weapons/hits.h.
#pragma once
#include "game/engine/driver.h"

int Robot_ApplyHit(Driver* driver, i32 type, Driver* attacker, i32 reason);   // type: HitKind, reason: HitReason
void Robot_OnHit(Driver* driver, i32 type, Driver* attacker, bool newlyHit);  // begins the reaction that the kart then shows
