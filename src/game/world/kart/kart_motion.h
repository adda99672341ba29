// Computes a kart's velocity from its speed and direction, with the effects of gravity, slopes and tyres.
#pragma once
#include "game/engine/driver.h"
#include "game/engine/fixed_math.h"

inline constexpr i32 KartSlow = 768;  // a slower kart counts as barely rolling: it steers less, and slopes don't pull it

inline constexpr i32 FullHold = 256;
i32 Kart_TyreHold(const Driver& driver);  // grip of the tyres: FullHold, or less while the trap for icy roads lasts

const SurfaceRecord& Kart_Ground(const Driver& driver);  // ground below the kart; plain road as long as no ground was found

i32 Kart_PerFrame(i32 value);  // turns a change in 1/30 s into the change in this frame

void Kart_Move(Thread* thread, Driver* driver);  // DriverSlot::Motion: computes the velocity for this frame. Kart_MoveAndCollide then moves the kart
void Kart_ApplyDriveForces(Driver& driver, LVec3& velocity);

LVec3 Kart_SpeedAnglesToVelocity(i32 speed, i32 yaw, i32 pitch);
void Kart_VelocityToSpeedAngles(Driver& driver);  // call after a change of Driver::velocity: sets the speeds and angles of the movement to match

LVec3 Body_FromWorld(const Matrix& body, const LVec3& vector);
LVec3 Body_ToWorld(const Matrix& body, const LVec3& vector);
