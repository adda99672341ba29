// The letters V, E and K of a token race: its winner has found all three.
#pragma once
#include "game/engine/driver.h"

// Driver::crystals has a bit for each, from V on.
void Letter_Birth(Instance* instance);
void ApLetter_OnTouched(Thread* letter, Thread* toucher, CollQuery* query);  // Thread::touch
