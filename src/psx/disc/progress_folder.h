// Where what the player has won lies: saved games and their backups, best times, ghosts, driven laps. The test disc that `run` makes has tracks of its own,
// so what is won there counts on no other disc and lies apart. Solo rooms and whatever belongs to custom tracks are shared.
#pragma once
#include <string>

std::string Progress_Folder(const std::string& name);            // once the disc is chosen
bool Progress_IsRoomOfOtherDisc(const std::string& soloRoomId);  // an adventure plays it that is not to be seen on this disc
