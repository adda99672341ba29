// The power slide and its boosts.
#pragma once
#include "game/engine/driver.h"

bool Kart_MayDrift(const Driver& driver);
void Kart_BeginDrift(Driver& driver);
void Kart_EndDrift(Driver& driver);
void Kart_DriftSteerStep(Thread* thread, Driver* driver);  // DriverSlot::Heading of a sliding kart

// The gauge runs down from its full length. Near the end the player can take a boost, which lasts longer the later it is taken.
void Kart_StepDriftGauge(Driver& driver);
bool Kart_TakeDriftBoost(Driver& driver);  // false: no boost; a press at a wrong moment ends the boosts of this slide
