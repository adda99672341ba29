// Where the desktop's rules put what belongs to the user and not to the game's folder. Empty when the user has no home.
#pragma once
#include <string>

std::string User_Home();
std::string User_DataFolder();
std::string User_ConfigFolder();
std::string User_OwnDataFolder();  // of this program; made when it is missing, for the user's eyes only
