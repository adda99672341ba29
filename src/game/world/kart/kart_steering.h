// Steering: how the stick turns a kart, and how the body shows it. DriverSlot::Heading of the states in which a player drives.
#pragma once
#include "game/engine/driver.h"

void Kart_SteerStep(Thread* thread, Driver* driver);

// For all heading steps: turns the kart and, as far as the tyres grip, the direction of its movement. rate: angle x 256 in 1/30 s.
void Kart_TurnBy(Driver& driver, i32 rate);
void Kart_ShowHeading(Driver& driver, i32 shownYaw);  // sets the visible direction of the body, and its matrix
void Kart_SwingBody(Driver& driver, bool starts, i32 side, i32 frames);

// Heading steps for the states in which the player can't steer: a kart that is held, or that recovers from a spin or a hit.
void Kart_UpdateHeading(Thread* thread, Driver* driver);
void Kart_UpdateHeadingDamped(Thread* thread, Driver* driver);
void Kart_UpdateHeadingSpin(Thread* thread, Driver* driver);
void Kart_UpdateHeadingDecay(Thread* thread, Driver* driver);
