// Moves a kart for one frame, and lets the kart bounce off or slide along walls and objects. For contacts between karts see kart_contact.h.
#pragma once
#include "game/engine/driver.h"

inline constexpr i16 KartSphereRadius = 25;

// DriverSlot::MoveAndCollide: moves a sphere by the kart's velocity and lets it slide along obstacles.
void Kart_MoveAndCollide(Thread* thread, Driver* driver);

// Movement from outside, for the next frame only: moving ground sets a velocity, and objects that push add distances. Both are x 256.
void Kart_SetCarryVelocity(Driver& driver, const LVec3& velocity);
void Kart_AddPushDistance(Driver& driver, i32 x, i32 y, i32 z);
