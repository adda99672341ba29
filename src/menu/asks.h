// Functions of the folder app for the menus.
#pragma once
#include <optional>
#include <string>

// Answered in app/shutdown.cpp
void App_Shutdown();

// Answered in app/settings_apply.cpp
void App_ApplyPicture();  // shows changes of the aspect ratio, the filters and the like immediately

// Answered in app/shutdown.cpp
[[noreturn]] void App_QuitNow();       // also saves the settings
[[noreturn]] void App_QuitFromMenu();  // doesn't save the settings, since a restarted program may already use the file

// Answered in app/input_events.cpp
std::optional<std::string> App_TakeDroppedPatch();  // nullopt: no new file; empty: the file isn't a patch
std::string App_TakeDroppedFile();                  // empty: no file since the last call
