// The power slide: a tight turn with the nose pointing inwards, and up to three boosts for a player who watches the gauge.
#pragma once
#include "game/engine/driver.h"

bool Kart_MayDrift(const Driver& driver);
void Kart_BeginDrift(Driver& driver);  // the slide goes to the side to which the kart steers
void Kart_EndDrift(Driver& driver);
void Kart_DriftSteerStep(Thread* thread, Driver* driver);  // DriverSlot::Heading of a sliding kart

// The gauge runs down from its full length. Near the end the player can take a boost, which lasts longer the later it is taken.
void Kart_StepDriftGauge(Driver& driver);
bool Kart_TakeDriftBoost(Driver& driver);  // false: no boost. After a press that was too early or too late, this slide gives no more boosts
