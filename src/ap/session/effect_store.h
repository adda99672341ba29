// Remembers in the room's storage what must not happen twice: the last item whose one-time effect was applied, how many Reserves were used, and which locations
// were hinted because the player came near their pad. Earlier versions of this program also counted the used Turbo Grants there; this version only keeps that
// number.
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
