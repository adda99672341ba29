// How a kart turns, and where its body points meanwhile.
#pragma once
#include "game/engine/driver.h"

void Kart_SteerStep(Thread* thread, Driver* driver);  // DriverSlot::Heading of a kart that drives or stands still

// Turns the kart and, as far as the tyres grip, the direction of its movement. rate: angle x 256 in 1/30 s.
void Kart_TurnBy(Driver& driver, i32 rate);
void Kart_ShowHeading(Driver& driver, i32 shownYaw);  // shownYaw: direction in which the body is drawn
void Kart_SwingBody(Driver& driver, bool starts, i32 side, i32 frames);

// DriverSlot::Heading of karts that can't be steered, in this order: held in place, thrown back, spinning, blown up.
void Kart_UpdateHeading(Thread* thread, Driver* driver);
void Kart_UpdateHeadingDamped(Thread* thread, Driver* driver);
void Kart_UpdateHeadingSpin(Thread* thread, Driver* driver);
void Kart_UpdateHeadingDecay(Thread* thread, Driver* driver);
