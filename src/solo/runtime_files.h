// Files of the solo runtime, which generates and serves solo seeds.
#pragma once
#include <string>
#include <string_view>

std::string Solo_BasePath(std::string_view name);  // path in the game's folder
std::string Solo_SoloPath(std::string_view name);  // path in the folder "solo", which the program and the runtime share
std::string Solo_PythonPath();                     // the environment variable VEK_SOLO_PYTHON can name another Python
std::string Solo_ScriptPath();
bool Solo_IsRuntimeInstalled();
std::string CheckSoloRuntimeFiles();  // a message for the player if important files of the runtime are missing, else empty

// NotCreated: usually because the name is taken; Broken: an incomplete file is left
enum class NewFile { NotCreated, Written, Broken };
NewFile Solo_CreateFileExclusive(const std::string& path, std::string_view text);  // fast, but the file may be lost if the computer fails

bool SoloRoom_SoloFolderIsLink();
// Message for the player if a link, a pipe or an unreadable file prevents the start of the runtime; otherwise empty.
std::string Solo_FindLink();
bool Solo_IsRoomId(std::string_view text);
void Solo_Log(const std::string& text);
