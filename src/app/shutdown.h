// The end of the program, in a fixed order.
#pragma once
#include "menu/asks.h"

void App_ShutdownIfStarted();  // also registered with std::atexit, just before the window is created
