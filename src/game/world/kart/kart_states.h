// What a kart does: each state installs its thirteen steps. Every function here can wait in DriverSlot::EnterState for the next frame.
#pragma once
#include "game/engine/driver.h"

void Driver_EnterDrivingState(Thread* thread, Driver* driver);
void Driver_EnterHeldState(Thread* thread, Driver* driver);     // stands, and nobody drives it
void Driver_EnterRevvingState(Thread* thread, Driver* driver);  // waits for the start lights
void Kart_EnterDriftState(Thread* thread, Driver* driver);
void Kart_EnterStandingState(Thread* thread, Driver* driver);  // stays in its place until something moves it

void Kart_EnterBumpedState(Thread* thread, Driver* driver);  // after a hard impact

// After a hit; Driver::stateTimer tells how long.
void Kart_EnterSpinState(Thread* thread, Driver* driver);
void Kart_EnterBlownUpState(Thread* thread, Driver* driver);
void Kart_EnterRemovedState(Thread* thread, Driver* driver);  // gone, then back on the track
void Kart_EnterCarriedState(Thread* thread, Driver* driver);  // hangs under the mask that brings it back
void Kart_EnterGateState(Thread* thread, Driver* driver);     // a gate of the level carries it to its other end
void Kart_EnterWarpPadState(Thread* thread, Driver* driver);

void DriverState_ReturnToDriving(Thread* thread, Driver* driver);  // DriverSlot::StateStep of states that end by their timer
void Kart_PointAlongWay(Driver& driver, i32 speed);                // goes so fast to where its rotation points
void Kart_StopMotion(Driver& driver);                              // stands, and points as its rotation says
void Kart_EndInvisibility(Driver& driver);                         // its kart looks as before
