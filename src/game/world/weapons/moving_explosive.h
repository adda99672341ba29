// Missiles, rolling bombs and thrown shields.
#pragma once
#include "game/engine/driver.h"

inline constexpr i32 MostShots = 12;  // bombs and missiles in flight, of all karts together

// missile: false fires a bomb; backward: only for bombs. Does nothing if MostShots are in flight.
void MovingExplosive_Fire(Driver& shooter, bool missile, bool backward);
void MovingExplosive_ThrowShield(Driver& shooter, const Instance& shield, bool lasting);

void MovingExplosive_Update(Thread* thread);
void MovingExplosive_Explode(Thread* thread);
