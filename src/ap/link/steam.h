// The game's id in Steam, so that a link from a browser can start the game through Steam.
#pragma once
#include "core/types.h"
#include <string>
#include <string_view>

// 0 always means that there is no id.
u64 Steam_ParseGameId(std::string_view text);
bool Steam_IsInstalled();  // ask before opening a Steam link, since there is no error if that fails
u64 SteamRoute_Read(const std::string& folder);
bool SteamRoute_Write(const std::string& folder, u64 gameId);
std::string SteamRoute_FormatUrl(u64 gameId);  // link that starts the game through Steam; empty if the id is 0
