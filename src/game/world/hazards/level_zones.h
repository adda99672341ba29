// Zones of a track with special rules: less gravity, closed gates, and gates that carry a kart along.
#pragma once
#include "game/engine/driver.h"

i32 Kart_ZoneForceScale(const Driver& driver, i32 force);  // gravity at the kart's position
void Kart_EnterCrossedGate(Driver& driver);                // checks the kart's movement in this frame
void Kart_FollowGate(Thread* thread, Driver* driver);      // DriverSlot::StateStep of a kart that a gate carries
