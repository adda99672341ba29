// What the menus ask of the program above them.
#pragma once

void App_Shutdown();
[[noreturn]] void App_QuitFromMenu();  // leaves the multiworld first
