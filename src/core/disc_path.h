// Where the player's disc image lies, as two files remember it.
#pragma once
#include <string>

inline constexpr const char* DiscPath_Shown = "disc-path.txt";   // that the player has shown us
inline constexpr const char* DiscPath_Named = "disc-named.txt";  // that the command line named last

std::string DiscPath_ReadRemembered(const char* file = DiscPath_Shown);  // empty when there is none; standard error tells why a file was no use
bool DiscPath_Save(const std::string& path, const char* file = DiscPath_Shown);
