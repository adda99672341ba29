// A TNT crate that has jumped on the head of a kart's driver: it ticks for three seconds, unless he shakes it off.
#pragma once
#include "game/engine/driver.h"

inline constexpr i16 TntFloorUnknown = 0x3FFF;

void TntOnHead_Begin(Thread* crate, Driver& kart);
bool TntOnHead_ChangeHost(Instance& crate, Driver& kart);  // after a bump; false when it has only just changed
