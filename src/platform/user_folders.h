// The standard folders for the user's own data, outside the game's folder. The functions return an empty text if the folder is unknown.
#pragma once
#include <string>

std::string User_Home();
std::string User_DataFolder();
std::string User_ConfigFolder();
std::string User_OwnDataFolder();  // creates a missing folder, for this user only
