#include "ap/session/effect_store.h"
#include "ap/session/room_bounds.h"
#include "ap/session/seed_plan.h"
#include "ap/session/session.h"
#include "core/log.h"
#include <nlohmann/json.hpp>

using json = nlohmann::json;

namespace {

struct CounterKind {
    const char* prefix;
    i64 initial;  // value before the first effect; -1 for the item index, since the first item has index 0
};
constexpr CounterKind CounterKinds[] = {{"vek_fx_", -1}, {"vek_turbo_fired_", 0}, {"vek_reserve_spent_", 0}};

constexpr std::size_t LongestLocation = 18;  // digits
constexpr int HintOnlyNew = 2;               // create_as_hint: only new hints are announced

EffectStore::Counter* find(EffectStore& store, const std::string& key) {
    for (EffectStore::Counter& counter : store.counters)
        if (counter.key == key) return &counter;
    return nullptr;
}

}  // namespace

// ---- the counters

std::vector<std::string> EffectStore::bind(const RoomScope& scope) {
    forget();
    std::vector<std::string> keys;
    for (std::size_t i = 0; i < counters.size(); ++i)
        keys.push_back(counters[i].key = CounterKinds[i].prefix + std::to_string(scope.team) + "_" + std::to_string(scope.slot));
    return keys;
}

void EffectStore::forget() {
    for (Counter& counter : counters) counter = {{FxState::Unknown, 0, counter.revision + 1}, {}};
}

bool EffectStore::take(const std::string& key, const json& value) {
    Counter* const counter = find(*this, key);
    if (!counter) return false;
    const auto number = StorageJson_ReadInt64(value);
    counter->state = number ? FxState::Known : value.is_null() ? FxState::Absent : FxState::NotANumber;
    if (number) counter->value = *number;
    ++counter->revision;
    return true;
}

bool EffectStore::takeReply(const std::string& key, const json& value) {
    if (!find(*this, key)) return false;
    if (StorageJson_ReadInt64(value)) take(key, value);
    return true;
}

bool ApSession_NoteEffect(const ReceivedItem& item) { return g_session.memory.noteEffect(item); }
void ApSession_KeepEffects() { g_session.memory.write(); }

FxStoreEntry ApSession_GetFxStoreEntry(FxStore which) { return g_session.effects.counters[std::size_t(which)]; }

void fx_store_set(FxStore which, i64 value, const char* operation) {
    Storage_Write("fx_store_set", g_session.effects.counters[std::size_t(which)].key, CounterKinds[std::size_t(which)].initial, true, operation, value);
}

// ---- the hints

bool PadHintLatch_Parse(const json& value, std::set<i64>& locations) {
    locations.clear();
    if (value.is_null()) return true;
    if (!value.is_object() || value.size() > RoomBounds::Locations) return false;
    for (const auto& [name, unused] : value.items()) {
        const auto location = StorageKey_ReadLocation(name, LongestLocation);
        if (!location || *location < 1) return false;
        locations.insert(*location);
    }
    return true;
}

std::vector<std::string> PadHintLatch::bind(const RoomScope& scope) {
    key = "vek_pad_hints_v1:" + scope.suffix();
    forget();
    hinted.clear();
    if (!g_seedPlan.rules().hintsPads) return {};
    return {key};
}

void PadHintLatch::add(const std::set<i64>& told) {
    for (const i64 location : told)
        if (ApSession_IsSlotLocation(location)) hinted.insert(location);
}

bool PadHintLatch::take(const std::string& from, const json& value) {
    if (from != key) return false;
    std::set<i64> told;
    retrieved = true;
    valid = PadHintLatch_Parse(value, told);
    if (valid) add(told);
    ApLog_Print("[AP PAD HINTS] latch retrieved valid=%d hinted=%zu\n", valid, hinted.size());
    return true;
}

bool PadHintLatch::takeReply(const std::string& from, const json& value) {
    if (from != key) return false;
    std::set<i64> told;
    if (PadHintLatch_Parse(value, told)) add(told);
    return true;
}

bool ApSession_IsPadHintLatchKnown() { return g_session.line.admitted && g_session.padHints.isKnown(); }
bool ApSession_IsLocationPadHinted(i64 location) { return g_session.padHints.hinted.contains(location); }

int pad_approach_hint(int pad, std::span<const i64> locations) {
    if (!ApSession_IsPadHintLatchKnown()) return 0;
    std::set<i64>& hinted = g_session.padHints.hinted;
    std::vector<i64> fresh;
    json marks = json::object();
    for (const i64 location : locations) {
        if (location <= 0 || hinted.contains(location) || marks.contains(std::to_string(location))) continue;
        fresh.push_back(location);
        marks[std::to_string(location)] = 1;
    }
    if (fresh.empty()) return 0;

    const bool sent = Session_Send("pad_approach_hint", [&] { return g_session.line.client->LocationScouts(fresh, HintOnlyNew); });
    ApLog_Print("[AP PAD HINTS] pad %d: hinting %zu location(s)%s\n", pad, fresh.size(), sent ? "" : " (send failed)");
    if (!sent) return 0;
    hinted.insert(fresh.begin(), fresh.end());
    Storage_Write("pad_approach_hint", g_session.padHints.key, json::object(), false, "update", std::move(marks));
    return int(fresh.size());
}
