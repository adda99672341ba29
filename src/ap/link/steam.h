// The game as a program of Steam: which one it is there, so that a link from a browser can start it through Steam too.
#pragma once
#include "core/types.h"
#include <string>
#include <string_view>

// Ids are never 0, which stands for none.
u64 Steam_ParseGameId(std::string_view text);
bool Steam_IsInstalled();  // nobody tells whether a link of Steam was opened
u64 SteamRoute_Read(const std::string& folder);
bool SteamRoute_Write(const std::string& folder, u64 gameId);
std::string SteamRoute_FormatUrl(u64 gameId);  // empty without an id
