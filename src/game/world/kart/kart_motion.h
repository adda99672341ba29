// Computes a kart's velocity, with gravity, slopes and the grip of the tyres.
#pragma once
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"

inline constexpr i32 KartSlow = 768;  // slower karts steer less, and slopes don't pull them

inline constexpr i32 FullHold = 256;
i32 Kart_TyreHold(const Driver& driver);  // grip of the tyres: FullHold, or less while the trap for icy roads lasts

const SurfaceRecord& Kart_Ground(const Driver& driver);  // plain road as long as no ground was found

i32 Kart_PerFrame(i32 value);  // turns a change in 1/30 s into the change in this frame

void Kart_Move(Thread* thread, Driver* driver);  // computes the velocity, but doesn't move the kart
void Kart_ApplyDriveForces(Driver& driver, LVec3& velocity);

LVec3 Kart_SpeedAnglesToVelocity(i32 speed, i32 yaw, i32 pitch);
void Kart_VelocityToSpeedAngles(Driver& driver);  // call after a change of Driver::velocity

LVec3 Body_FromWorld(const Matrix& body, const LVec3& vector);
LVec3 Body_ToWorld(const Matrix& body, const LVec3& vector);
