// Remembers in the room what must not happen twice: three numbers about one-time effects, and the locations that were hinted because the player came near their
// pad.
#pragma once
#include "ap/session/ap_session.h"
#include "ap/session/room_storage.h"
#include <set>

struct EffectStore {
    struct Counter : FxStoreEntry {
        std::string key;  // empty until a slot is joined
    };
    std::array<Counter, 3> counters{};

    std::vector<std::string> bind(const RoomScope& scope);  // returns the keys to subscribe to
    void forget();
    bool take(const std::string& key, const nlohmann::json& value);  // false: the key belongs to another record
    bool takeReply(const std::string& key, const nlohmann::json& value);
};

struct PadHintLatch : StoredRecord {
    std::set<i64> hinted;

    std::vector<std::string> bind(const RoomScope& scope);           // returns the key, or nothing if the seed has no such hints
    bool take(const std::string& key, const nlohmann::json& value);  // false: the key belongs to another record
    bool takeReply(const std::string& key, const nlohmann::json& value);

private:
    void add(const std::set<i64>& told);
};
bool PadHintLatch_Parse(const nlohmann::json& value, std::set<i64>& locations);  // false: the value is no record of this program
