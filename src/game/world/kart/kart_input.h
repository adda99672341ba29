// Turns a player's pad into what the kart shall do (DriverSlot::Input).
#pragma once
#include "game/engine/controller.h"
#include "game/engine/driver.h"

void Kart_ReadPad(Thread* thread, Driver* driver);
const ControllerRecord& Kart_Pad(const Driver& driver);  // the player's pad; after the race an idle one, since the buttons then control the results
bool Kart_HoldsHop(const Driver& driver);

// How far a stick is pushed, as a part of `range`. Without a calibration the middle is 128.
i32 Stick_CurveResponse(i32 distance, i32 range, const StickCalibration* calibration);  // distance: 0 or more; the response rises slowly in the first half
i32 Stick_CurveSigned(i32 axis, i32 range, const StickCalibration* calibration);
i32 Stick_LinearResponse(i32 axis, i32 range, const StickCalibration* calibration);  // signed; unused at present
