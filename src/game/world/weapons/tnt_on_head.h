// A TNT crate on a driver's head. The crate ticks for three seconds at most and then explodes, unless the driver shakes the crate off.
#pragma once
#include "game/engine/driver.h"

inline constexpr i16 TntFloorUnknown = 0x3FFF;

void TntOnHead_Begin(Thread* crate, Driver& kart);
bool TntOnHead_ChangeHost(Instance& crate, Driver& kart);  // call when two karts have bumped; false if the crate has only just changed karts
