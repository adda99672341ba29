// Ends the parts of the program in a fixed order, so that their last files are still written.
#pragma once
#include "menu/asks.h"

void App_ShutdownIfStarted();  // also runs when `std::exit` is called; does nothing before the start of the platform or after the shutdown
