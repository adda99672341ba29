// Computes a kart's velocity from its speed and direction, with the effects of gravity, slopes and tyres.
#pragma once
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"

inline constexpr i32 KartSlow = 768;  // speed below which a kart barely rolls

inline constexpr i32 FullHold = 256;
i32 Kart_TyreHold(const Driver& driver);  // grip of the tyres: FullHold, or less while the trap for icy roads lasts

const SurfaceRecord& Kart_Ground(const Driver& driver);  // ground below the kart; plain road until any was found

i32 Kart_PerFrame(i32 value);  // share of a change in 1/30 s that belongs to this frame

void Kart_Move(Thread* thread, Driver* driver);  // DriverSlot::Motion
void Kart_ApplyDriveForces(Driver& driver, LVec3& velocity);

LVec3 Kart_SpeedAnglesToVelocity(i32 speed, i32 yaw, i32 pitch);
void Kart_VelocityToSpeedAngles(Driver& driver);  // also sets the speeds along the nose and sideways

LVec3 Body_FromWorld(const Matrix& body, const LVec3& vector);
LVec3 Body_ToWorld(const Matrix& body, const LVec3& vector);
