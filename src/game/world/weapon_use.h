// One use of a weapon by a kart.
#pragma once
#include "core/types.h"

struct Driver;

void Kart_UseWeapon(Driver* kart, i32 kind, u32 launchFlags);  // kind: Weapon; flags: 1 backwards, 2 a potion forward
