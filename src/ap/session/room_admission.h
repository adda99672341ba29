// Joining a room: the login, the question whether this program can play the seed, and all that then goes on where the room stands.
#pragma once
#include "ap/session/ap_client.h"

struct RoomAdmission {
    struct Room {
        i32 slot = 0, team = 0;
        std::string seed, address;
        bool operator==(const Room&) const = default;
    };
    Room last;  // admitted; its messages stay when the player comes back

    std::string feedKey;               // in the room's storage, where the first client of the slot leaves a number
    std::optional<u64> feedToken;      // that number
    std::vector<std::string> records;  // their keys. Their values are asked for when the number has told whose they are

    void takeFeedToken(const nlohmann::json& value);
};

void Session_InstallAdmissionHandlers(APClient& client);
