// What a player's kart does first in every frame: a hit that waits, a weapon that is to be used.
#pragma once
#include "game/engine/driver.h"

void Kart_DriverStep(Driver& driver);
