// What the players' karts do in every frame.
#pragma once
#include "game/engine/driver.h"

struct GameState;

void Kart_DriverStep(Driver& driver);  // comes first: a hit that waits, a weapon that is to be used
void Kart_RunSteps(GameState& game);   // of all players; all karts take each step before one takes the next
