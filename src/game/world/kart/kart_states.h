// The states of a kart, for example driving, sliding and spinning. A state is a set of functions that run in each frame, Driver::steps.
#pragma once
#include "game/engine/driver.h"

void Driver_EnterDrivingState(Thread* thread, Driver* driver);
void Driver_EnterHeldState(Thread* thread, Driver* driver);     // the kart is held in place, and gas and steering do nothing
void Driver_EnterRevvingState(Thread* thread, Driver* driver);  // the kart waits for the start lights, and gas only revs the engine
void Kart_EnterDriftState(Thread* thread, Driver* driver);
// the kart stands still; this state ends, for example, when the kart drives off, hops or is pushed
void Kart_EnterStandingState(Thread* thread, Driver* driver);

void Kart_EnterBumpedState(Thread* thread, Driver* driver);  // the kart is thrown back after it has hit a wall or an object hard

// States after a hit. The caller sets Driver::stateTimer, the ticks until the state ends.
void Kart_EnterSpinState(Thread* thread, Driver* driver);
void Kart_EnterBlownUpState(Thread* thread, Driver* driver);
void Kart_EnterRemovedState(Thread* thread, Driver* driver);  // the kart vanishes, then the mask puts it back

// `Kart_EnterCarriedState` is only for `Kart_UseMask`, which also chooses where the mask puts the kart down
void Kart_EnterCarriedState(Thread* thread, Driver* driver);
void Kart_EnterGateState(Thread* thread, Driver* driver);  // the gate Driver::gateIndex carries the kart along the gate's path
void Kart_EnterWarpPadState(Thread* thread, Driver* driver);

void DriverState_ReturnToDriving(Thread* thread, Driver* driver);  // DriverSlot::StateStep of states that lead back to driving after stateTimer ticks
void Kart_PointAlongWay(Driver& driver, i32 speed);                // the kart drives on at `speed` in the direction of Driver::rotation, and keeps its boost
void Kart_StopMotion(Driver& driver);                              // stops the kart and its boost; the heading becomes that of Driver::rotation
void Kart_EndInvisibility(Driver& driver);
