// One use of a weapon by a kart.
#pragma once
#include "core/types.h"

struct Driver;

namespace LaunchFlag {
inline constexpr u32 Backward = 1, Forward = 2;  // a bomb backwards, a potion forward; players ask for it with their pads
}
void Kart_UseWeapon(Driver* kart, i32 kind, u32 launchFlags);  // kind: Weapon; a bomb is Weapon::Missile, too: the held weapon decides
