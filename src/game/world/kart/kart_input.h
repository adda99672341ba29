// Reads a player's controller for driving.
#pragma once
#include "game/engine/controller.h"
#include "game/engine/driver.h"

void Kart_ReadPad(Thread* thread, Driver* driver);
const ControllerRecord& Kart_Pad(const Driver& driver);  // after the race an idle pad, since the buttons then control the results
bool Kart_HoldsHop(const Driver& driver);

// How far a stick is pushed, as a part of `range`. Without a calibration the middle is 128.
i32 Stick_CurveResponse(i32 distance, i32 range, const StickCalibration* calibration);  // distance: 0 or more; the response rises slowly at first
i32 Stick_CurveSigned(i32 axis, i32 range, const StickCalibration* calibration);
// in proportion to the stick's way; unused at present
i32 Stick_LinearResponse(i32 axis, i32 range, const StickCalibration* calibration);
