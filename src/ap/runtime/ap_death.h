// Deaths that players of a multiworld share.
#pragma once
#include "core/types.h"

struct Driver;

void ApDeath_SendWeaponHit(Driver* victim, i32 type, i32 reason);  // HitKind, HitReason; only of the local player, and by his options
