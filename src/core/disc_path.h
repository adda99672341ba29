// Remembers where the player's disc image is.
#pragma once
#include <string>

inline constexpr const char* DiscPath_Picked = "disc-path.txt";  // file with the path of the image that the player has picked
inline constexpr const char* DiscPath_Named = "disc-named.txt";  // file with the path that was last given with --disc, for starts by a room link

std::string DiscPath_ReadRemembered(const char* file = DiscPath_Picked);  // empty: no usable path is stored
bool DiscPath_Save(const std::string& path, const char* file = DiscPath_Picked);
