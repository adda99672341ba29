// Custom racers: who drives as one, and what that changes.
#pragma once
#include "core/types.h"

struct Driver;

i32 Kart_StatsClassForDriver(i32 driverId, i32 standard);  // the racer's own EngineClass; without one the standard
bool Driver_HasHelperMask(i32 driverId);                   // else the villain's
