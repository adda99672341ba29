// Questions to the player about the game's disc, before there is a window.
#pragma once
#include <string>

std::string DiscSearch_Run();  // looks for a disc image where players usually keep them; empty if there is none
std::string DiscPicker_Run();  // the desktop's file dialog; empty if it was cancelled, can't be shown or got no answer for two minutes
bool DiscQuestion_Ask(const std::string& text);
