// The letters V, E and K on the track of a VEK Challenge. To win the token, the player has to come first and to collect all three, or those that a seed asks
// for.
#pragma once
#include "game/engine/driver.h"

// The letters that a racer has collected are bits of Driver::crystals: 1 for V, 2 for E, 4 for K.
void Letter_Birth(Instance* instance);
// Thread::touch of a letter: a player's kart takes the letter, unless a seed forbids this
void ApLetter_OnTouched(Thread* letter, Thread* toucher, CollQuery* query);
