// Changes of a kart's speed by engine, slopes and jumps. They run after the collision.
#pragma once
#include "game/engine/driver.h"

void Kart_SpeedStep(Thread* thread, Driver* driver);
void Kart_SpeedSlot(Thread* thread, Driver* driver);  // DriverSlot::Speed of a kart that is held in place

i32 Kart_CruisingSpeed(const Driver& driver);  // top speed on a road with the present fruit, without other effects
i32 Kart_TopSpeed(const Driver& driver);       // top speed now: fruit, boosts, the ground and hits that slow the kart count
