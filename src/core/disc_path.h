// Where the player's disc image lies, as "disc-path.txt" remembers it.
#pragma once
#include <string>

std::string DiscPath_ReadRemembered();  // empty when there is none; standard error tells why a file was no use
bool DiscPath_Save(const std::string& path);
