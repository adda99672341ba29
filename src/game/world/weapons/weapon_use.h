// Uses a kart's weapon.
#pragma once
#include "core/types.h"

struct Driver;

namespace LaunchFlag {
inline constexpr u32 Backward = 1, Forward = 2;  // Backward: for bombs; Forward: for crates and potions
}
void Kart_UseWeapon(Driver* kart, i32 kind, u32 launchFlags);  // kind: Weapon; Weapon::Missile fires a bomb if the kart holds no missile
