// Uses a kart's weapon.
#pragma once
#include "core/types.h"

struct Driver;

namespace LaunchFlag {
inline constexpr u32 Backward = 1, Forward = 2;  // throws a bomb backwards, a crate or potion forwards; players choose with their pads
}
void Kart_UseWeapon(Driver* kart, i32 kind, u32 launchFlags);  // kind: Weapon; Weapon::Missile also stands for a bomb, and the held weapon decides
