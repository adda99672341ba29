// Karts are unarmed yet.
#include "game/world/weapon_use.h"

void Kart_UseWeapon(Driver*, i32, u32) {}
