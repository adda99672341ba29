// What must not happen twice in a room, however often the player comes back: three counters of one-time effects, and which locations were hinted
// because the player came near their pad.
#pragma once
#include "ap/session/ap_session.h"
#include "ap/session/room_storage.h"
#include <set>

struct EffectStore {
    struct Counter : FxStoreEntry {
        std::string key;  // empty until a slot is joined
    };
    std::array<Counter, 3> counters{};

    std::vector<std::string> bind(const RoomScope& scope);  // the keys
    void forget();
    bool take(const std::string& key, const nlohmann::json& value);  // false: none of these
    bool takeReply(const std::string& key, const nlohmann::json& value);
};

struct PadHintLatch : StoredRecord {
    std::set<i64> hinted;

    std::vector<std::string> bind(const RoomScope& scope);           // the key, when the seed wants such hints
    bool take(const std::string& key, const nlohmann::json& value);  // false: another's
    bool takeReply(const std::string& key, const nlohmann::json& value);

private:
    void add(const std::set<i64>& told);
};
bool PadHintLatch_Parse(const nlohmann::json& value, std::set<i64>& locations);  // false: no record of ours
