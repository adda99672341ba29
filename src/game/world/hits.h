// Everything that hurts a kart goes through here.
#pragma once
#include "core/types.h"

struct Driver;

// type: HitKind, reason: HitReason. Not 0 when the hit took effect, or would have for HitKind::Test.
int Kart_ApplyHit(Driver* victim, i32 type, Driver* attacker, i32 reason);
