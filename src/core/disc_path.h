// The path of the player's disc image, which two files keep.
#pragma once
#include <string>

inline constexpr const char* DiscPath_Shown = "disc-path.txt";   // the disc that the player has chosen
inline constexpr const char* DiscPath_Named = "disc-named.txt";  // the disc that the command line named last

std::string DiscPath_ReadRemembered(const char* file = DiscPath_Shown);  // empty if there is none; standard error gets the reason if a file can't be used
bool DiscPath_Save(const std::string& path, const char* file = DiscPath_Shown);
