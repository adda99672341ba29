// Zones of a track with special rules: less gravity, closed gates, and gates that carry a kart along.
#pragma once
#include "game/engine/driver.h"

i32 Kart_ZoneForceScale(const Driver& driver, i32 force);  // returns the gravity `force` as it acts on the kart: some zones reduce it
// for a driving kart that has crossed a gate in this frame: a closed gate may send the kart back, others carry the kart along
void Kart_EnterCrossedGate(Driver& driver);
void Kart_FollowGate(Thread* thread, Driver* driver);  // DriverSlot::StateStep of a kart that a gate carries
