// A TNT crate on a driver's head. The crate ticks for three seconds at most and then explodes, unless the driver shakes the crate off.
#pragma once
#include "game/engine/driver.h"

inline constexpr i16 TntFloorUnknown = 0x3FFF;

void TntOnHead_Begin(Thread* crate, Driver& kart);
// Call when two karts have bumped: `kart` gets the crate. The caller also sets Driver::carriedObject of both karts. False if the crate has just changed karts.
bool TntOnHead_ChangeHost(Instance& crate, Driver& kart);
