// The end of the program, in a fixed order.
#pragma once
#include "menu/asks.h"

void App_ShutdownIfStarted();  // registered with std::atexit just before the window is created
