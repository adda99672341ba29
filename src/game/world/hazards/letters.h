// The letters V, E and K of a token race. The player has to find all three to win, or those that a seed asks for.
#pragma once
#include "game/engine/driver.h"

// The letters that a racer has collected are bits of Driver::crystals: 1 for V, 2 for E, 4 for K.
void Letter_Birth(Instance* instance);
void ApLetter_OnTouched(Thread* letter, Thread* toucher, CollQuery* query);  // Thread::touch of a letter
