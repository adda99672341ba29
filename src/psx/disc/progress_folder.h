// Where what the player has won lies: saved games and their backups, best times, ghosts, driven laps. The test disc that `run` makes has tracks of its own,
// so what is won there counts on no other disc and lies apart. Solo rooms and whatever belongs to custom tracks are shared.
#pragma once
#include <string>

std::string Progress_Folder(const std::string& name);             // once the disc is chosen
std::string Progress_FolderOfOtherDisc(const std::string& name);  // which is not played now
