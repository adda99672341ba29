// What a kart meets after moving, for example the ground, turbo pads and other karts.
#pragma once
#include "game/engine/driver.h"

// DriverSlot::KartContact: handles what the kart meets, for example the ground, turbo pads and the nearest kart
void Kart_CollideWithKarts(Thread* thread, Driver* driver);
void Kart_ResolveContact(Driver& kart, Thread* thread, Driver& other, Thread* otherThread);

// The kart with velocity `b` bounces off the kart with velocity `a`, but only while they come closer; with `separating`, only while they move apart. The normal
// points from `a` to `b`.
void Kart_ExchangeVelocity(const SVec3& normal, const LVec3& a, LVec3& b, bool separating);

// Pushes a computer-driven kart towards `point`, along the ground of its lane.
void Kart_ProjectOnPathPlane(Driver& robot, const LVec3& point);
void Kart_SeparateRobotsOnPath(Driver& a, Driver& b);  // on the same lane, the kart behind slows down
