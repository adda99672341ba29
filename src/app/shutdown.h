// Ends the program.
#pragma once
#include "menu/asks.h"

void App_ShutdownIfStarted();  // also runs when std::exit is called
