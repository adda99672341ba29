// Where the runtime lies that makes and serves seeds for one player, and whether all of it is there.
#pragma once
#include <string>
#include <string_view>

std::string Solo_BasePath(std::string_view name);  // in the game's folder
std::string Solo_SoloPath(std::string_view name);  // in its folder "solo", which program and runtime share
std::string Solo_PythonPath();                     // VEK_SOLO_PYTHON wins
std::string Solo_ScriptPath();
bool Solo_IsRuntimeInstalled();
std::string CheckSoloRuntimeFiles();  // what is wrong with it, for the player; empty: nothing

enum class NewFile { NotCreated, Written, Broken };                                // not created: mostly because the name is taken
NewFile Solo_CreateFileExclusive(const std::string& path, std::string_view text);  // quick: it may be lost when the computer stops

bool SoloRoom_SoloFolderIsLink();  // then nobody writes there
bool Solo_IsRoomId(std::string_view text);
void Solo_Log(const std::string& text);  // a line of the client's log
