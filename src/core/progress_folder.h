// Where what the player has won lies: saved games, best times, ghosts, driven laps. The test disc has tracks of its own, so what is won there counts on no
// other disc and lies apart. `run` tells by a variable that it starts that disc; a restart of the program hands it on.
#pragma once
#include <string>

inline constexpr const char* TestDiscFolder = "test-disc";
std::string Progress_Folder(const std::string& name);
