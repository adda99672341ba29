// Decides which server may get a password: only the one for which the player has typed the password. So a stored password is tied to its server and player
// (`RoomPassword_Owner`), and is deleted when the player changes the room's address.
#pragma once
#include "core/text.h"
#include <string>

// Blanks at the ends of an address or name don't count: some files keep them, others don't.
inline std::string RoomPassword_Owner(std::string_view server, std::string_view player) {
    return std::string(Str_Trim(server)) + '\0' + std::string(Str_Trim(player));
}
inline bool RoomPassword_StaysAt(std::string_view server, std::string_view before) { return Str_Trim(server) == Str_Trim(before); }
