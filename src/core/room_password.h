// Which room a password belongs to. It was told to one server, and no other one may hear it: whoever keeps a password on the disk seals it for its
// owner, and whoever changes a room's address asks whether the password stays.
#pragma once
#include "core/text.h"
#include <string>

// Blanks at the ends are no part of an address or a name: some files keep them, others don't.
inline std::string RoomPassword_Owner(std::string_view server, std::string_view player) {
    return std::string(Str_Trim(server)) + '\0' + std::string(Str_Trim(player));
}
inline bool RoomPassword_StaysAt(std::string_view server, std::string_view before) { return Str_Trim(server) == Str_Trim(before); }
