// The power slide: a tight turn with the nose far inside, and up to three boosts for a racer who minds the gauge.
#pragma once
#include "game/engine/driver.h"

bool Kart_MayDrift(const Driver& driver);
void Kart_BeginDrift(Driver& driver);  // towards the side to which it steers
void Kart_EndDrift(Driver& driver);
void Kart_DriftSteerStep(Thread* thread, Driver* driver);  // DriverSlot::Heading

// The gauge runs down from its full length; near the end there is a boost in it, the better the nearer.
void Kart_StepDriftGauge(Driver& driver);
bool Kart_TakeDriftBoost(Driver& driver);  // false: too early, and no more boosts in this slide
