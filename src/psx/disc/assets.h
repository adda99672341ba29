// The game's folder and the files in its assets folder. Loose files win over those on the disc, and their case does not matter.
// Names are relative to the assets folder, with '/' or '\', such as "XA/ENG.XNF".
#pragma once
#include "core/types.h"
#include <cstdio>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The folder that holds an assets folder with game data: the start, its parent, or the parent of that. Else the start itself.
bool Assets_LocateGameFolder(std::string_view start);
// Found from the current folder when nobody has located it yet.
const std::string& Assets_GetDir();
const std::string& Assets_GetGameDir();
bool Paths_SetFolderTrimmed(std::string_view folder);  // makes it the game's folder, and its assets folder when that is missing
bool Paths_FolderHasGameData(const std::string& folder);

std::string Assets_JoinPath(std::string_view name);     // empty when it gets too long
std::string Assets_ResolveFile(std::string_view name);  // of a loose file that can be read, else empty
bool Assets_Exists(std::string_view name);              // loose or on the disc
bool Assets_Require(std::string_view name);             // the same, and says what is missing

std::FILE* Assets_Open(std::string_view name, const char* mode);  // loose files only
std::FILE* Assets_OpenBigfile(const char* mode);
std::optional<std::vector<u8>> Assets_ReadWhole(std::string_view name);  // none also when it is empty
std::optional<std::vector<u8>> Assets_ReadSmall(std::string_view name);  // a loose file or one of the disc, which is kept

bool Assets_HasExtractedMedia();  // everything is there as loose files
bool Assets_CheckMedia();         // the game can start; else tells on the console what it needs
