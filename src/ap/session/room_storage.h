// The room's data storage, which all clients of a slot share. Every player of the room can write there, so a value may be anything, and may even break the
// connection.
#pragma once
#include "core/types.h"
#include <deque>
#include <functional>
#include <map>
#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace wslink {
enum class LineEnd;
}

struct RoomScope {  // identifies the room and the slot that stored values belong to
    std::string address, seed;
    i32 team = 0, slot = 0;

    std::string suffix() const;  // text with seed, team and slot, used at the end of keys
};
std::string StorageKey_LengthPrefixed(std::string_view text);  // "ABC" becomes "3:ABC", so that a key shows where each text ends

// Empty: the text is empty, has other characters than digits, or is longer than `most`.
std::optional<i64> StorageKey_ReadLocation(std::string_view digits, std::size_t most);

struct StoredRecord {
    std::string key;
    bool isKnown = false;  // since the slot was joined, the room has answered for this key, or the value is avoided (RoomStorage::avoided)
};

std::optional<i64> StorageJson_ReadInt64(const nlohmann::json& value);
std::optional<i64> StorageJson_ReadInRange(const nlohmann::json& value, i64 lowest, i64 highest);

struct RoomStorage {
    using json = nlohmann::json;
    struct Value {
        std::string key;
        // Takes over the room's value. `before`: the earlier value if the value was changed; null in the answer to a request. False: the record can't have this
        // value, so `own` replaces it in the room.
        std::function<bool(const json& value, const json* before)> take;
        std::function<json()> own;  // returns the value as this program knows it, which replaces an invalid one in the room
    };

    std::map<std::string, Value> values;
    // Requested keys without an answer, in order. An empty key ends a series of requests.
    std::deque<std::string> asked;
    std::deque<std::string> written;        // keys that this program is changing by an operation that may fail; the new value has not come back yet
    std::map<std::string, int> suspicions;  // by key: number of recent connections that the value may have broken
    std::string tooLong;  // key whose value seems to have been too large for the last connection, so that the next one replaces the value; empty: none
    std::string refused;  // key whose change may have made the server close the last connection; empty: none
    std::set<std::string> unwatched;       // keys whose value was too large once; the room isn't asked to report their changes until the player connects anew
    std::map<std::string, Value> avoided;  // by key: values that seem to break connections, and are neither requested nor written

    void startLine();                                               // forgets the requests of the last connection; call when a slot was joined
    void ask(std::vector<Value> more, bool watchesChanges = true);  // requests these values; may throw exceptions of APClient
    void takeAnswer(const json& answer);
    void takeChange(const std::string& key, const json& value, const json& before);
    void reclaim(const std::string& key);  // if the value is avoided: replaces it with this program's own, so that this connection can use it again
    // Call when the connection has ended. True: a value seems to have broken the connection; the next one avoids or replaces this value, and need not wait.
    bool endLine(wslink::LineEnd how);

private:
    bool isHarmful(const std::string& key) const;
    void take(const std::string& key, const json& value, const json* before);
    void replace(const Value& value);
};

// Changes a value in the room by one operation, such as "max". initial: the old value if the room has none yet; wantReply: the room sends back the new value;
// label: for the log. False: nothing was sent.
bool Storage_Write(const char* label, const std::string& key, const nlohmann::json& initial, bool wantReply, const char* operation, nlohmann::json value);
bool Storage_MayWriteProgress();  // true if a slot is joined and its seed is loaded
