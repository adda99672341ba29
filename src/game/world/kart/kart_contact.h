// After a kart has moved: the ground it now stands on, what it drove over, and the other karts that it met.
#pragma once
#include "game/engine/driver.h"

void Kart_CollideWithKarts(Thread* thread, Driver* driver);  // DriverSlot::KartContact
void Kart_ResolveContact(Driver& kart, Thread* thread, Driver& other, Thread* otherThread);

// Velocity b takes over what karts a and b lose along the normal, which points from a to b. Nothing happens while they part, or,
// with separating, while they come closer.
void Kart_ExchangeVelocity(const SVec3& normal, const LVec3& a, LVec3& b, bool separating);

// Computer-driven karts stay on the lane's ground when they are pushed, and one behind the other.
void Kart_ProjectOnPathPlane(Driver& robot, const LVec3& point);
void Kart_SeparateRobotsOnPath(Driver& a, Driver& b);
