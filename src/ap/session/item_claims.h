// Items that only one client of the slot may use, as fruit that ends in the purse of all. Who wants one adds a number of his own to a list of the room,
// and the first there has it.
#pragma once
#include "ap/session/room_storage.h"
#include <map>

struct ItemClaims {
    std::string key;
    std::map<i64, i64> wanted;  // by item, not told yet: the number
    std::map<i64, bool> told;   // true: ours
    bool inFlight = false;

    void bind(const RoomScope& scope);
    void write();                                                         // once a frame
    bool takeReply(const std::string& key, const nlohmann::json& value);  // false: another's
};
