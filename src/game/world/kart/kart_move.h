// A kart's way through the level in one frame.
#pragma once
#include "game/engine/driver.h"

inline constexpr i16 KartSphereRadius = 25;

// DriverSlot::MoveAndCollide: a sphere moves by the kart's velocity, and slides on what it meets.
void Kart_MoveAndCollide(Thread* thread, Driver* driver);

// Motion from outside, for the next frame: of the ground under the kart, and by things that push it.
void Kart_SetCarryVelocity(Driver& driver, const LVec3& velocity);
void Kart_AddPushDistance(Driver& driver, i32 x, i32 y, i32 z);
