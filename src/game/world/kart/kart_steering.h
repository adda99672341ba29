// Steering: how the stick turns a kart, and how the body shows it. DriverSlot::Heading of the states in which a racer drives.
#pragma once
#include "game/engine/driver.h"

void Kart_SteerStep(Thread* thread, Driver* driver);

// For the other heading steps: turns the kart and, as far as its tyres grip, its way. Rate: angle x 256 in 1/30 s.
void Kart_TurnBy(Driver& driver, i32 rate);
void Kart_ShowHeading(Driver& driver, i32 shownYaw);  // the body as seen, and its matrix
void Kart_SwingBody(Driver& driver, bool starts, i32 side, i32 frames);

// The way back of a kart that was spun or thrown: one of these is the heading step of its state.
void Kart_UpdateHeading(Thread* thread, Driver* driver);
void Kart_UpdateHeadingDamped(Thread* thread, Driver* driver);
void Kart_UpdateHeadingSpin(Thread* thread, Driver* driver);
void Kart_UpdateHeadingDecay(Thread* thread, Driver* driver);
