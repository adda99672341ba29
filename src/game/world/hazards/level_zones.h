// Strips of a track where other rules hold: less gravity, gates that nobody may pass, and gates that carry a kart along.
#pragma once
#include "game/engine/driver.h"

i32 Kart_ZoneForceScale(const Driver& driver, i32 force);  // gravity where the kart is
void Kart_EnterCrossedGate(Driver& driver);                // of this frame's way
void Kart_FollowGate(Thread* thread, Driver* driver);      // DriverSlot::StateStep of a kart that a gate carries
