// Joining a room: the login, the question whether this program can play the seed, and what is requested from the room afterwards.
#pragma once
#include "ap/session/ap_client.h"
#include "ap/session/room_storage.h"

struct RoomAdmission {
    struct Room {
        i32 slot = 0, team = 0;
        std::string seed, address;
        bool operator==(const Room&) const = default;
    };
    Room last;  // the joined room, also while its connection is lost

    std::string feedKey;                      // key of the feed token in the room's storage; empty: no room is played
    std::optional<u64> feedToken;             // distinguishes rooms that were made from the same seed; empty until the room has answered
    std::optional<u64> madeToken;             // feed token that this program itself has stored in the room
    std::vector<RoomStorage::Value> records;  // stored progress, requested after `feedToken` has shown which room this is

    bool takeFeedToken(const nlohmann::json& value);  // false: `value` isn't a token
    bool isFirstClient() const { return madeToken && madeToken == feedToken; }
};

void Session_InstallAdmissionHandlers(APClient& client);
