// The states of a kart. A state consists of thirteen steps, Driver::steps. A function that enters a state can wait in DriverSlot::EnterState for the
// next frame.
#pragma once
#include "game/engine/driver.h"

void Driver_EnterDrivingState(Thread* thread, Driver* driver);
void Driver_EnterHeldState(Thread* thread, Driver* driver);     // the kart is held in place, and the pad does nothing
void Driver_EnterRevvingState(Thread* thread, Driver* driver);  // waits for the start lights
void Kart_EnterDriftState(Thread* thread, Driver* driver);
void Kart_EnterStandingState(Thread* thread, Driver* driver);  // stays in place until something moves the kart

void Kart_EnterBumpedState(Thread* thread, Driver* driver);  // after a hard impact

// States after a hit. They last for Driver::stateTimer ticks.
void Kart_EnterSpinState(Thread* thread, Driver* driver);
void Kart_EnterBlownUpState(Thread* thread, Driver* driver);
void Kart_EnterRemovedState(Thread* thread, Driver* driver);  // the kart vanishes, then the mask puts it back

void Kart_EnterCarriedState(Thread* thread, Driver* driver);  // hangs under the mask that brings the kart back
void Kart_EnterGateState(Thread* thread, Driver* driver);     // a gate of the level carries the kart along the gate's path
void Kart_EnterWarpPadState(Thread* thread, Driver* driver);

void DriverState_ReturnToDriving(Thread* thread, Driver* driver);  // DriverSlot::StateStep of states that lead back to driving after stateTimer ticks
void Kart_PointAlongWay(Driver& driver, i32 speed);                // moves the kart on in the direction of Driver::rotation
void Kart_StopMotion(Driver& driver);                              // stops the kart and its boost; the heading becomes that of Driver::rotation
void Kart_EndInvisibility(Driver& driver);
