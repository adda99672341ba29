// Remembers in the room's storage which effects and hints must not happen twice.
#pragma once
#include "ap/session/ap_session.h"
#include "ap/session/room_storage.h"
#include <set>

struct EffectStore {
    struct Counter : FxStoreEntry {
        std::string key;  // name under which the room stores the value
    };
    std::array<Counter, 3> counters{};

    void bind(const RoomScope& scope, std::vector<RoomStorage::Value>& values);
    void forget();
};

struct PadHintLatch : StoredRecord {
    std::set<i64> hinted;

    void bind(const RoomScope& scope, std::vector<RoomStorage::Value>& values);

private:
    bool take(const nlohmann::json& value, bool isReply);
};
