// The room's data storage: values that all clients of a slot share.
#pragma once
#include "core/types.h"
#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct RoomScope {  // room and slot that the values belong to
    std::string address, seed;
    i32 team = 0, slot = 0;

    std::string suffix() const;  // end of the keys for progress
};
std::string StorageKey_LengthPrefixed(std::string_view text);  // for example "3:ABC"; the length keeps neighbouring texts apart

std::optional<i64> StorageKey_ReadLocation(std::string_view digits, std::size_t most);  // reads the name of a JSON member; most: allowed number of digits

struct StoredRecord {
    std::string key;
    bool retrieved = false;  // the room has sent the value on this connection
    bool valid = false;      // the value has this program's format; a foreign value is never overwritten

    bool isKnown() const { return retrieved && valid; }
    void forget() { retrieved = valid = false; }
};

std::optional<i64> StorageJson_ReadInt64(const nlohmann::json& value);
std::optional<i64> StorageJson_ReadInRange(const nlohmann::json& value, i64 lowest, i64 highest);

// Applies one operation to a value. False: not sent. The label is for the log.
bool Storage_Write(const char* label, const std::string& key, const nlohmann::json& initial, bool wantReply, const char* operation, nlohmann::json value);
void Storage_Subscribe(const std::vector<std::string>& keys);  // requests the current values and all changes. May throw the client's exceptions
bool Storage_MayWriteProgress();                               // true if a slot is joined and its seed is loaded
