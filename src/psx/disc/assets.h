// The game's folder and the files in its assets folder. Loose files win over those on the disc. Names are relative to the assets folder, with '/' or '\', such
// as "XA/ENG.XNF". Upper and lower case are the same.
#pragma once
#include "core/types.h"
#include <cstdio>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Chooses the game's folder: `start` if it has an assets folder or remembers a disc, otherwise the first of `start`, its parent and its grandparent that has
// game data in an assets folder, otherwise `start`.
bool Assets_LocateGameFolder(std::string_view start);
// The assets folder, and the game's folder around it. If no game folder was chosen yet, both functions first make the current folder the game's folder.
const std::string& Assets_GetDir();
const std::string& Assets_GetGameDir();
bool Paths_SetFolderTrimmed(std::string_view folder);  // makes `folder` the game's folder, and creates its assets folder if that is missing
bool Paths_FolderHasGameData(const std::string& folder);

std::string Assets_JoinPath(std::string_view name);     // path of a file in the assets folder, which need not exist; empty if the path gets too long
std::string Assets_ResolveFile(std::string_view name);  // path of a loose file that can be read, otherwise empty
std::string Assets_SourceOf(std::string_view name);     // for messages: path of the loose file or of the disc image from which this file is read
bool Assets_Exists(std::string_view name);              // loose or on the disc
bool Assets_Require(std::string_view name);             // like Assets_Exists, but logs a missing file

std::FILE* Assets_Open(std::string_view name);  // opens a loose file for reading, never one on the disc
std::FILE* Assets_OpenBigfile();
std::optional<std::vector<u8>> Assets_ReadWhole(std::string_view name);  // loose files only; none if the file is missing, empty or too large
std::optional<std::vector<u8>> Assets_ReadSmall(std::string_view name);  // reads a loose file or one on the disc; files of the disc stay in memory

bool Assets_HasExtractedMedia();   // true: archive, sounds, video and list of streams are all there as loose files, so no disc image is needed
bool Assets_CheckMedia();          // true: the game can start; otherwise logs which files it needs
std::string Assets_FindDamaged();  // why Assets_CheckMedia has failed: path of a damaged file or disc image; empty if files are missing
