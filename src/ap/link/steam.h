// The game's id in Steam, with which a link can start the game through Steam.
#pragma once
#include "core/types.h"
#include <string>
#include <string_view>

// Returns 0 if the text is no valid id. In the functions below, too, 0 means that there is no id.
u64 Steam_ParseGameId(std::string_view text);
bool Steam_IsInstalled();  // call before opening a Steam link, because there is no error if Steam is missing
u64 SteamRoute_Read(const std::string& folder);
bool SteamRoute_Write(const std::string& folder, u64 gameId);
std::string SteamRoute_FormatUrl(u64 gameId);  // link that starts the game through Steam; empty if the id is 0
