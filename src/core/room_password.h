// Ties a stored password to the server and player for which it was typed.
#pragma once
#include "core/text.h"
#include <string>

// Blanks at the ends don't count: some files keep them, others don't.
inline std::string RoomPassword_Owner(std::string_view server, std::string_view player) {
    return std::string(Str_Trim(server)) + '\0' + std::string(Str_Trim(player));
}
inline bool RoomPassword_StaysAt(std::string_view server, std::string_view before) { return Str_Trim(server) == Str_Trim(before); }
