// The letters V, E and K on the track of a VEK Challenge.
#pragma once
#include "game/engine/driver.h"

// Collected letters are bits in `Driver::crystals`: 1 for V, 2 for E, 4 for K.
void Letter_Birth(Instance* instance);
void ApLetter_OnTouched(Thread* letter, Thread* toucher, CollQuery* query);
