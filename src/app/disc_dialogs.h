// Looks for the game's disc image and asks the player about it.
#pragma once
#include <string>

std::string DiscSearch_Run();  // path of the first disc image found near the game or in folders such as Downloads; empty: none
std::string DiscPicker_Run();  // path from the desktop's file dialog; empty: none was chosen
bool DiscQuestion_Ask(const std::string& text);
