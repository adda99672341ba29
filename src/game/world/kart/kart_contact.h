// After a kart has moved: whether the kart is on the ground, what it drove over, and contacts with other karts.
#pragma once
#include "game/engine/driver.h"

void Kart_CollideWithKarts(Thread* thread, Driver* driver);  // DriverSlot::KartContact
void Kart_ResolveContact(Driver& kart, Thread* thread, Driver& other, Thread* otherThread);

// Adds to velocity b what karts a and b lose along the normal, which points from a to b. Does nothing while the karts move apart, or with
// `separating` while they come closer.
void Kart_ExchangeVelocity(const SVec3& normal, const LVec3& a, LVec3& b, bool separating);

// A computer-driven kart that was pushed stays on the ground of its lane, and one kart stays behind the other.
void Kart_ProjectOnPathPlane(Driver& robot, const LVec3& point);
void Kart_SeparateRobotsOnPath(Driver& a, Driver& b);
