// The room's data storage: values that all clients of a slot share. How keys are made, and what every record of the session keeps of its value.
#pragma once
#include "core/types.h"
#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct RoomScope {  // whose values they are
    std::string address, seed;
    i32 team = 0, slot = 0;

    std::string suffix() const;  // of the keys of progress
};
std::string StorageKey_LengthPrefixed(std::string_view text);  // "3:ABC": no text can run into the next one

std::optional<i64> StorageKey_ReadLocation(std::string_view digits, std::size_t most);  // a member's name that is a location

struct StoredRecord {
    std::string key;
    bool retrieved = false;  // the room has told its value on this connection
    bool valid = false;      // and it was one of ours: anything else is never written over

    bool isKnown() const { return retrieved && valid; }
    void forget() { retrieved = valid = false; }
};

std::optional<i64> StorageJson_ReadInt64(const nlohmann::json& value);
std::optional<i64> StorageJson_ReadInRange(const nlohmann::json& value, i64 lowest, i64 highest);

// One step of one value. False: not sent. The label names the writer in the log.
bool Storage_Write(const char* label, const std::string& key, const nlohmann::json& initial, bool wantReply, const char* operation, nlohmann::json value);
void Storage_Subscribe(const std::vector<std::string>& keys);  // their values now and every change. Throws what the client throws
bool Storage_MayWriteProgress();                               // a slot is joined, and its seed is loaded
