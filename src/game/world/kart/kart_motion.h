// How a kart moves: by its speed and the angles of its way, and by what gravity, slopes and tyres make of them.
#pragma once
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"

inline constexpr i32 KartSlow = 768;  // speed below which a kart hardly rolls

inline constexpr i32 FullHold = 256;
i32 Kart_TyreHold(const Driver& driver);  // what an icy road leaves of it

const SurfaceRecord& Kart_Ground(const Driver& driver);  // a track's until it has touched any

i32 Kart_PerFrame(i32 value);  // the part of a change in 1/30 s that falls on this frame

void Kart_Move(Thread* thread, Driver* driver);  // DriverSlot::Motion
void Kart_ApplyDriveForces(Driver& driver, LVec3& velocity);

LVec3 Kart_SpeedAnglesToVelocity(i32 speed, i32 yaw, i32 pitch);
void Kart_VelocityToSpeedAngles(Driver& driver);  // also its speeds along its nose and across

LVec3 Body_FromWorld(const Matrix& body, const LVec3& vector);
LVec3 Body_ToWorld(const Matrix& body, const LVec3& vector);
