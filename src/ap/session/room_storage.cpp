#include "ap/session/room_storage.h"
#include "ap/session/ap_storage_operation.h"
#include "ap/session/seed_plan.h"
#include "ap/session/session.h"
#include <charconv>

using json = nlohmann::json;

std::string StorageKey_LengthPrefixed(std::string_view text) { return std::to_string(text.size()) + ":" + std::string(text); }

std::optional<i64> StorageKey_ReadLocation(std::string_view digits, std::size_t most) {
    i64 location = 0;
    if (digits.empty() || digits.size() > most || digits.find_first_not_of("0123456789") != digits.npos) return {};
    std::from_chars(digits.data(), digits.data() + digits.size(), location);
    return location;
}

std::string RoomScope::suffix() const { return StorageKey_LengthPrefixed(seed) + ":" + std::to_string(team) + ":" + std::to_string(slot); }

std::optional<i64> StorageJson_ReadInt64(const json& value) {
    if (value.is_number_unsigned() && value.get<u64>() > u64(INT64_MAX)) return {};
    if (!value.is_number_integer()) return {};
    return value.get<i64>();
}

std::optional<i64> StorageJson_ReadInRange(const json& value, i64 lowest, i64 highest) {
    const auto number = StorageJson_ReadInt64(value);
    return number && *number >= lowest && *number <= highest ? number : std::nullopt;
}

bool Storage_Write(const char* label, const std::string& key, const json& initial, bool wantReply, const char* operation, json value) {
    if (!g_session.line.admitted) return false;
    return Session_Send(label, [&] { return g_session.line.client->Set(key, initial, wantReply, {{operation, std::move(value)}}, json::object()); });
}

void Storage_Subscribe(const std::vector<std::string>& keys) {
    g_session.line.client->SetNotify(keys);
    g_session.line.client->Get(keys, json::object());
}

bool Storage_MayWriteProgress() { return g_session.line.admitted && g_seedPlan.isLoaded(); }
