// What the menus ask of the program above them.
#pragma once
#include <optional>
#include <string>

// Answered in app/shutdown.cpp
void App_Shutdown();

// Answered in app/settings_apply.cpp
void App_ApplyPicture();  // while its settings are chosen; saving applies all of them

// Answered in app/shutdown.cpp
[[noreturn]] void App_QuitNow();       // keeps the settings and the window's place
[[noreturn]] void App_QuitFromMenu();  // without them: they belong to the program that was started anew

// Answered in app/input_events.cpp
std::optional<std::string> App_TakeDroppedPatch();  // a file was dropped on the window; empty when it is no patch. Answered once
std::string App_TakeDroppedFile();                  // the last one of any kind; empty: none since it was asked for
