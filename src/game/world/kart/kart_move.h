// Moves a kart for one frame, and handles contacts with walls and objects.
#pragma once
#include "game/engine/driver.h"

inline constexpr i16 KartSphereRadius = 25;

void Kart_MoveAndCollide(Thread* thread, Driver* driver);

// Movement from outside, for a single frame, in 256ths of a world unit. velocity: the way in 1/30 s.
void Kart_SetCarryVelocity(Driver& driver, const LVec3& velocity);
void Kart_AddPushDistance(Driver& driver, i32 x, i32 y, i32 z);
