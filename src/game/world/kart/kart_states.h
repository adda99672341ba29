// The states of a kart. A state consists of thirteen steps, Driver::steps. A function that enters a state can wait in DriverSlot::EnterState for the
// next frame.
#pragma once
#include "game/engine/driver.h"

void Driver_EnterDrivingState(Thread* thread, Driver* driver);
void Driver_EnterHeldState(Thread* thread, Driver* driver);     // the kart stands, and nobody drives it
void Driver_EnterRevvingState(Thread* thread, Driver* driver);  // waits for the start lights
void Kart_EnterDriftState(Thread* thread, Driver* driver);
void Kart_EnterStandingState(Thread* thread, Driver* driver);  // stays in place until something moves the kart

void Kart_EnterBumpedState(Thread* thread, Driver* driver);  // after a hard impact

// After a hit, for Driver::stateTimer ticks.
void Kart_EnterSpinState(Thread* thread, Driver* driver);
void Kart_EnterBlownUpState(Thread* thread, Driver* driver);
void Kart_EnterRemovedState(Thread* thread, Driver* driver);  // the kart vanishes, then the mask puts it back

void Kart_EnterCarriedState(Thread* thread, Driver* driver);  // hangs under the mask that brings the kart back
void Kart_EnterGateState(Thread* thread, Driver* driver);     // a gate of the level carries the kart to the other end
void Kart_EnterWarpPadState(Thread* thread, Driver* driver);

void DriverState_ReturnToDriving(Thread* thread, Driver* driver);  // DriverSlot::StateStep of states that end by their timer
void Kart_PointAlongWay(Driver& driver, i32 speed);                // drives in the direction of its rotation, with this speed
void Kart_StopMotion(Driver& driver);                              // stands, and points in the direction of its rotation
void Kart_EndInvisibility(Driver& driver);                         // shows the kart as before
