// Files of the runtime that generates and serves solo seeds: where they are, and whether any is missing. Also the folder "solo", which the program and the
// runtime share.
#pragma once
#include <string>
#include <string_view>

std::string Solo_BasePath(std::string_view name);  // path in the game's folder
std::string Solo_SoloPath(std::string_view name);  // path in the folder "solo", which the program and the runtime share
std::string Solo_PythonPath();                     // the Python program that runs the runtime; the environment variable VEK_SOLO_PYTHON can name another one
std::string Solo_ScriptPath();
bool Solo_IsRuntimeInstalled();
std::string CheckSoloRuntimeFiles();  // message for the player that names missing files; empty: the runtime is complete

// NotCreated: usually since the name is taken; Broken: only a part was written, and the incomplete file is still there
enum class NewFile { NotCreated, Written, Broken };
NewFile Solo_CreateFileExclusive(const std::string& path, std::string_view text);  // fast, but the file may be lost if the computer fails

bool SoloRoom_SoloFolderIsLink();  // true: the folder "solo" is a link, so the program doesn't use it
// Message for the player if the runtime must not start, because it could follow a link or wait for a pipe. Empty: it may start.
std::string Solo_FindLink();
bool Solo_IsRoomId(std::string_view text);
void Solo_Log(const std::string& text);  // writes a line to the client log, vek-ap.log
