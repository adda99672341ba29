// Functions that the menus call and the folder app defines.
#pragma once
#include <optional>
#include <string>

// Answered in app/shutdown.cpp
void App_Shutdown();

// Answered in app/settings_apply.cpp
void App_ApplyPicture();  // shows changed picture settings immediately, before `ConfigIni_Save`

// Answered in app/shutdown.cpp
[[noreturn]] void App_QuitNow();       // ends the program and saves the settings, among them the window's place
[[noreturn]] void App_QuitFromMenu();  // ends the program without saving the settings, since a restarted program may already be using the file

// Answered in app/input_events.cpp
std::optional<std::string> App_TakeDroppedPatch();  // path of a patch that was dropped on the window; nullopt: no new file; empty: another kind of file
std::string App_TakeDroppedFile();                  // path of the last dropped file of any kind; empty: none since the last call
