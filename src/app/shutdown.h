// The program's end, in its one order.
#pragma once
#include "menu/asks.h"

void App_ShutdownIfStarted();  // registered with the run time once the window exists
