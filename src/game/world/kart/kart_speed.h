// What the engine and jumps do to a kart's speed. Runs after the collision, so that the next frame begins with what that left.
#pragma once
#include "game/engine/driver.h"

void Kart_SpeedStep(Thread* thread, Driver* driver);
void Kart_SpeedSlot(Thread* thread, Driver* driver);  // DriverSlot::Speed of a kart that is held in its place

i32 Kart_CruisingSpeed(const Driver& driver);  // what it reaches on a road with its fruit, and nothing else
i32 Kart_TopSpeed(const Driver& driver);       // as fruit, boosts, ground and mishaps leave it
