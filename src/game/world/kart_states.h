// What a kart does: each state installs its thirteen steps.
#pragma once
#include "game/engine/driver.h"

void Kart_EnterBumpedState(Thread* thread, Driver* driver);  // after a hard impact
