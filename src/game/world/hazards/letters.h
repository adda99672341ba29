// The letters V, E and K of a token race. The player has to find all three to win, or those that a seed asks for.
#pragma once
#include "game/engine/driver.h"

// Driver::crystals has a bit for each letter that the racer has collected, beginning with V.
void Letter_Birth(Instance* instance);
void ApLetter_OnTouched(Thread* letter, Thread* toucher, CollQuery* query);  // Thread::touch of a letter
