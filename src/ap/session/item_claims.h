// Items that only one client of the slot may use, as fruit that ends in the purse of all. Who wants one adds himself to a list of the room, and the first
// there has it.
#pragma once
#include "ap/session/room_storage.h"
#include <map>
#include <set>

struct ItemClaims {
    std::string key;
    u64 self = 0;              // this program, as it stands in the list
    std::set<i64> wanted;      // by index, not told yet
    std::map<i64, bool> told;  // true: ours
    bool inFlight = false;

    void bind(const RoomScope& scope);
    void write();                                                         // once a frame
    bool takeReply(const std::string& key, const nlohmann::json& value);  // false: another's
};
