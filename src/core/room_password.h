// Decides whether a password belongs to a room. Only the server for which a password was given may get it. So a stored password is sealed for its owner, and a
// change of a room's address checks here whether the password stays.
#pragma once
#include "core/text.h"
#include <string>

// Blanks at the ends of an address or name don't count: some files keep them, others don't.
inline std::string RoomPassword_Owner(std::string_view server, std::string_view player) {
    return std::string(Str_Trim(server)) + '\0' + std::string(Str_Trim(player));
}
inline bool RoomPassword_StaysAt(std::string_view server, std::string_view before) { return Str_Trim(server) == Str_Trim(before); }
