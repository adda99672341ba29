// A kart's speed, and its changes by engine, brakes and jumps.
#pragma once
#include "game/engine/driver.h"

void Kart_SpeedStep(Thread* thread, Driver* driver);
void Kart_SpeedSlot(Thread* thread, Driver* driver);  // DriverSlot::Speed of a kart that stands still or is held in place

i32 Kart_CruisingSpeed(const Driver& driver);  // top speed on a road with the present fruit, without other effects
i32 Kart_TopSpeed(const Driver& driver);       // top speed now, with the effects of fruit, boosts, the ground and hits
