// Functions that the menus call and the folder app defines.
#pragma once
#include <optional>
#include <string>

// Answered in app/shutdown.cpp
void App_Shutdown();

// Answered in app/settings_apply.cpp
void App_ApplyPicture();  // call while picture settings are being chosen; saving applies all settings

// Answered in app/shutdown.cpp
[[noreturn]] void App_QuitNow();       // saves the settings and the window's place
[[noreturn]] void App_QuitFromMenu();  // doesn't save the settings: after a restart they belong to the new program

// Answered in app/input_events.cpp
std::optional<std::string> App_TakeDroppedPatch();  // path of a patch that was dropped on the window; nullopt: no new file; empty: another kind of file
std::string App_TakeDroppedFile();                  // path of the last dropped file of any kind; empty: none since the last call
