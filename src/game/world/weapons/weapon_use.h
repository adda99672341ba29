// Uses a kart's weapon.
#pragma once
#include "core/types.h"

struct Driver;

namespace LaunchFlag {
inline constexpr u32 Backward = 1, Forward = 2;  // Backward: a bomb rolls backwards; Forward: a crate or potion is thrown ahead
}
void Kart_UseWeapon(Driver* kart, i32 kind, u32 launchFlags);  // kind: Weapon; Weapon::Missile fires a bomb if the kart holds no missile
