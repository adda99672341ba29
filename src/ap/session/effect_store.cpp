#include "ap/session/effect_store.h"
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

constexpr std::size_t LongestLocation = 18;  // digits of a location in the record of hinted locations; more might not fit into an i64
constexpr int HintOnlyNew = 2;               // create_as_hint of a scout request: makes hints, and announces only new ones

// Returns the highest value that the room can rightly have for this counter, since no client can have used items that the slot hasn't received. INT64_MAX: no
// limit is known.
i64 highestValue(std::size_t counter) {
    const ItemQueue& items = g_session.items;
    if (items.isIncomplete || counter == std::size_t(FxStore::TurboFired)) return INT64_MAX;
    return counter == std::size_t(FxStore::ItemIndex) ? items.next - 1 : items.reserves;
}

}  // namespace

void EffectStore::bind(const RoomScope& scope, std::vector<RoomStorage::Value>& values) {
    forget();
    for (std::size_t i = 0; i < counters.size(); ++i) {
        Counter& counter = counters[i];
        counter.key = CounterKinds[i].prefix + std::to_string(scope.team) + "_" + std::to_string(scope.slot);
        const auto take = [&counter, i](const json& value, const json* before) {
            const auto number = StorageJson_ReadInRange(value, CounterKinds[i].initial, highestValue(i));
            if (!number && (before || !value.is_null())) return false;
            counter.state = number ? FxState::Known : FxState::Absent;
            counter.value = number.value_or(0);
            ++counter.revision;
            return true;
        };
        values.push_back({counter.key, take, [&counter, i] { return json(counter.state == FxState::Known ? counter.value : CounterKinds[i].initial); }});
    }
}

void EffectStore::forget() {
    for (Counter& counter : counters) counter = {{FxState::Unknown, 0, counter.revision + 1}, {}};
}

bool ApSession_NoteEffect(const ReceivedItem& item) { return g_session.memory.noteEffect(item); }
void ApSession_KeepEffects() { g_session.memory.write(); }

FxStoreEntry ApSession_GetFxStoreEntry(FxStore which) { return g_session.effects.counters[std::size_t(which)]; }

void fx_store_set(FxStore which, i64 value, const char* operation) {
    Storage_Write("fx_store_set", g_session.effects.counters[std::size_t(which)].key, CounterKinds[std::size_t(which)].initial, true, operation, value);
}

// Adds the hinted locations from the room's record `value`. False: `value` is neither an object nor null.
static bool PadHintLatch_Parse(const json& value, std::set<i64>& locations) {
    if (!value.is_object()) return value.is_null();
    for (const auto& [name, unused] : value.items())
        if (const auto location = StorageKey_ReadLocation(name, LongestLocation); location && ApSession_IsSlotLocation(*location)) locations.insert(*location);
    return true;
}

void PadHintLatch::bind(const RoomScope& scope, std::vector<RoomStorage::Value>& values) {
    key = "vek_pad_hints_v1:" + scope.suffix();
    isKnown = false;
    hinted.clear();
    if (!g_seedPlan.rules().hintsPads) return;
    const auto own = [this] {
        json marks = json::object();
        for (const i64 location : hinted) marks[std::to_string(location)] = 1;
        return marks;
    };
    values.push_back({key, [this](const json& value, const json* before) { return take(value, before); }, own});
}

bool PadHintLatch::take(const json& value, bool isReply) {
    if ((isReply && value.is_null()) || !PadHintLatch_Parse(value, hinted)) return false;
    isKnown = true;
    if (!isReply) ApLog_Print("[AP PAD HINTS] latch retrieved valid=1 hinted=%zu\n", hinted.size());
    return true;
}

bool ApSession_IsPadHintLatchKnown() { return g_session.line.admitted && g_session.padHints.isKnown; }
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
