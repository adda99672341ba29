// The program's end, in its one order.
#pragma once

void App_Shutdown();
void App_ShutdownIfStarted();          // registered with the run time once the window exists
[[noreturn]] void App_QuitNow();       // the window was closed; its place is kept
[[noreturn]] void App_QuitFromMenu();  // leaves the multiworld first
