#include "ap/session/room_storage.h"
#include "ap/session/ap_storage_operation.h"
#include "ap/session/seed_plan.h"
#include "ap/session/session.h"
#include "ap/session/ws.h"
#include "core/log.h"
#include <algorithm>
#include <charconv>
#include <utility>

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

void RoomStorage::startLine() {
    values.clear();
    asked.clear();
    written.clear();
    avoided.clear();
}

// One connection may close by chance, so a value counts as harmful only after it seems to have closed two. As long as there is such a value, one closed
// connection is enough for others.
bool RoomStorage::isHarmful(const std::string& key) const {
    return suspicions.contains(key) && std::ranges::any_of(suspicions, [](const auto& suspect) { return suspect.second >= 2; });
}

void RoomStorage::ask(std::vector<Value> more, bool watchesChanges) {
    APClient& client = *g_session.line.client;
    std::vector<std::string> keys;
    for (Value& value : more) {
        if (value.key == tooLong) {
            replace(value);  // before the request below, since the room would otherwise send the too large value again
            unwatched.insert(value.key);
        } else if (isHarmful(value.key)) {
            // not replaced in the room before `reclaim`, because the value may be sound
            const Value& harmful = avoided.insert_or_assign(value.key, std::move(value)).first->second;
            harmful.take(harmful.own(), nullptr);
            continue;
        }
        keys.push_back(value.key);
        values.insert_or_assign(value.key, std::move(value));
    }
    if (keys.empty()) return;
    std::vector<std::string> watched;
    std::ranges::copy_if(keys, std::back_inserter(watched), [this](const std::string& key) { return !unwatched.contains(key); });
    if (watchesChanges && !watched.empty()) client.SetNotify(watched);
    keys.emplace_back();
    for (const std::string& key : keys) {  // one request per key, so that no value can spoil the answer for another
        asked.push_back(key);
        client.Get(key.empty() ? APClient::Texts{} : APClient::Texts{key}, json::object());
    }
}

void RoomStorage::takeAnswer(const json& answer) {
    const std::string key = answer.empty() ? "" : answer.begin().key();
    if (std::ranges::find(asked, key) == asked.end()) return;
    for (std::string next; next = asked.front(), asked.pop_front(), next != key;)
        if (!next.empty()) take(next, json::value_t::discarded, nullptr);  // answers come in order, so the answer for `next` couldn't be read
    if (!key.empty()) take(key, answer.front(), nullptr);
}

void RoomStorage::takeChange(const std::string& key, const json& value, const json& before) {
    std::erase(written, key);
    take(key, value, &before);
}

void RoomStorage::take(const std::string& key, const json& value, const json* before) {
    const auto found = values.find(key);
    if (found == values.end()) return;
    suspicions.erase(key);
    if (key == refused && value.is_null() && !before) replace(found->second);  // the room can't apply a change like "max" to a stored null
    if (found->second.take(value, before)) return;
    replace(found->second);
    found->second.take(found->second.own(), nullptr);
}

void RoomStorage::replace(const Value& value) {
    ApLog_Print("[AP NET] the room's value of %s comes from no client of this slot: replacing it\n", value.key.c_str());
    if (Storage_MayWriteProgress()) Storage_Write("storage_replace", value.key, value.own(), false, "replace", value.own());
}

void RoomStorage::reclaim(const std::string& key) {
    auto value = avoided.extract(key);
    if (!value) return;
    replace(value.mapped());
    values.insert_or_assign(key, std::move(value.mapped()));
}

bool RoomStorage::endLine(wslink::LineEnd how) {
    std::erase(asked, "");
    const bool isClosed = how != wslink::LineEnd::Lost;
    const std::string guilty = isClosed && !asked.empty() ? asked.front() : "";
    refused = isClosed && asked.empty() && !written.empty() ? written.front() : "";
    if (guilty.empty())
        suspicions.clear();
    else
        ++suspicions[guilty];
    tooLong = how == wslink::LineEnd::TooMuch ? guilty : "";
    startLine();
    // A server must not cause endless reconnecting without a pause.
    return tooLong.empty() ? isHarmful(guilty) : !unwatched.contains(guilty);
}

bool Storage_Write(const char* label, const std::string& key, const json& initial, bool wantReply, const char* operation, json value) {
    if (!g_session.line.admitted || g_session.storage.avoided.contains(key)) return false;
    std::deque<std::string>& written = g_session.storage.written;
    const bool mayFail = operation != std::string_view("replace");  // the server closes the connection if it can't apply the operation to the stored value
    if (mayFail && std::ranges::find(written, key) == written.end()) written.push_back(key);
    return Session_Send(label, [&] { return g_session.line.client->Set(key, initial, wantReply, {{operation, std::move(value)}}, json::object()); });
}

bool Storage_MayWriteProgress() { return g_session.line.admitted && g_seedPlan.isLoaded(); }
