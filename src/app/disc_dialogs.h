// What start-up asks the player about his disc, before there is a window.
#pragma once
#include <string>

std::string DiscSearch_Run();  // looks where players keep such files; empty when there is none
std::string DiscPicker_Run();  // the desktop's file dialog; empty when the player closed it
bool DiscQuestion_Ask(const std::string& text);
