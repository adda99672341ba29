// A TNT crate on a driver's head.
#pragma once
#include "game/engine/driver.h"

inline constexpr i16 TntFloorUnknown = 0x3FFF;

void TntOnHead_Begin(Thread* crate, Driver& kart);
// The caller sets Driver::carriedObject of both karts. False: the crate has only just changed karts.
bool TntOnHead_ChangeHost(Instance& crate, Driver& kart);
