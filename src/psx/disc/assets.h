// The game's folder and the files in its assets folder, named by paths such as "XA/ENG.XNF". Loose files there win over those in the disc image.
#pragma once
#include "core/types.h"
#include <cstdio>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Makes `start` the game's folder. If the program was never used there, a folder with game data one or two levels above is preferred.
bool Assets_LocateGameFolder(std::string_view start);
// If no game folder was chosen yet, both functions first choose the current folder.
const std::string& Assets_GetDir();
const std::string& Assets_GetGameDir();
bool Paths_SetFolderTrimmed(std::string_view folder);  // creates a missing assets folder; false: the path is empty or too long
bool Paths_FolderHasGameData(const std::string& folder);

std::string Assets_JoinPath(std::string_view name);     // The file need not exist. Empty if the path gets too long.
std::string Assets_ResolveFile(std::string_view name);  // path of a loose file that can be read, otherwise empty
std::string Assets_SourceOf(std::string_view name);     // for messages: path of the loose file or of the disc image from which this file is read
bool Assets_Exists(std::string_view name);              // loose or on the disc
bool Assets_Require(std::string_view name);             // like `Assets_Exists`, but logs a missing file

std::FILE* Assets_Open(std::string_view name);  // loose files only
std::FILE* Assets_OpenBigfile();
std::optional<std::vector<u8>> Assets_ReadWhole(std::string_view name);  // loose files only; none if the file is empty or can't be read
std::optional<std::vector<u8>> Assets_ReadSmall(std::string_view name);  // loose or on the disc; files from the disc stay in memory

bool Assets_HasExtractedMedia();   // true: archive, sounds, video and list of streams are all loose files
bool Assets_CheckMedia();          // true: the game can start; otherwise logs which files it needs
std::string Assets_FindDamaged();  // call after `Assets_CheckMedia` has failed: the damaged file or disc image; empty if files are missing
