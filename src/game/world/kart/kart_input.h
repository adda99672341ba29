// Reads a player's controller: steering, gas, brake, hops and the held weapon. Kart_ReadPad is the function for DriverSlot::Input.
#pragma once
#include "game/engine/controller.h"
#include "game/engine/driver.h"

void Kart_ReadPad(Thread* thread, Driver* driver);
const ControllerRecord& Kart_Pad(const Driver& driver);  // the player's pad; after the race an idle one, since the buttons then control the results
bool Kart_HoldsHop(const Driver& driver);

// How far a stick is pushed, as a part of `range`. Without a calibration the middle is 128.
i32 Stick_CurveResponse(i32 distance, i32 range, const StickCalibration* calibration);  // distance: 0 or more; the response rises slowly in the first half
i32 Stick_CurveSigned(i32 axis, i32 range, const StickCalibration* calibration);
// like Stick_CurveSigned, but in proportion to the stick's way; unused at present
i32 Stick_LinearResponse(i32 axis, i32 range, const StickCalibration* calibration);
