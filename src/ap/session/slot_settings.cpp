/*
 * Holds four settings of the slot in step with the room's storage, each under a key made of a
 * prefix and the slot name. The setters write the player's value to the room and keep a copy in
 * `g_session.settings`. The subscribe functions ask for the key, and what arrives goes to
 * `SlotSettings::take`, which finds the setting by its key and ignores invalid values. The room is
 * reached only while the line is admitted; a difficulty chosen before that waits in
 * `untoldDifficulty`.
 */
#include "ap/session/slot_settings.h"
#include "ap/session/room_storage.h"
#include "ap/session/session.h"
#include "core/log.h"
#include <algorithm>
#include <nlohmann/json.hpp>
#include <utility>

using json = nlohmann::json;

namespace {

constexpr i32 Racers = 16, LargestStatDelta = 32767, LowestRank = -1, HighestRank = 4;
constexpr std::size_t MostEchoes = 64;

struct Kind {
    const char *prefix, *writer, *subscriber;
};
constexpr Kind Difficulty{"vek_difficulty_", "difficulty_set", "difficulty_subscribe"}, Character{"vek_character_", "character_set", "character_subscribe"},
    EditStats{"vek_editstats_", "editstats_set", "editstats_subscribe"}, RankSelection{"vek_statselect_", "statselect_set", "statselect_subscribe"};

SlotSettings& settings() { return g_session.settings; }

std::string keyOf(const Kind& kind) { return kind.prefix + g_session.line.slotName; }

void write(const Kind& kind, const json& value) { Storage_Write(kind.writer, keyOf(kind), value, false, "replace", value); }

void subscribe(const Kind& kind) {
    if (!g_session.line.admitted) return;
    const std::string key = keyOf(kind);
    const auto take = [key](const json& value, const json* before) {
        // `before` turns into `isReply`: null stands for a retrieved value, a pointer for a
        // change. The key was captured when asking, so after a change of slot name a late answer
        // matches no key in `take` and is ignored.
        settings().take(key, value, before);
        return true;  // true also for an invalid value: with false the room's value would be replaced
    };
    Session_Send(kind.subscriber, [&] {
        g_session.storage.ask({{key, take, [] { return json(); }}});
        return true;
    });
}

// All or nothing: a wrong length or one bad entry gives no value, so a half-read list can't get
// into the settings.
std::optional<SlotValues> readValues(const json& list, i32 lowest, i32 highest) {
    SlotValues values;
    if (!list.is_array() || list.size() != values.size()) return {};
    for (std::size_t i = 0; i < values.size(); ++i) {
        const auto value = StorageJson_ReadInRange(list[i], lowest, highest);
        if (!value) return {};
        values[i] = i32(*value);
    }
    return values;
}

int firstOutside(const SlotValues& values, i32 lowest, i32 highest) {  // index of the first value outside the range; -1: none
    const auto found = std::find_if(values.begin(), values.end(), [&](i32 value) { return value < lowest || value > highest; });
    return found == values.end() ? -1 : int(found - values.begin());
}

// Example: the player picks A, then B, so `rankEchoes` holds A, B. The reply A equals the front
// and is only removed, since taking it would undo B. If C comes instead, the list is cleared and C
// is taken, as are later replies, so that the room's order decides.
void takeRanks(const SlotValues& told, bool isReply) {
    std::deque<SlotValues>& echoes = settings().rankEchoes;
    if (isReply && !echoes.empty() && echoes.front() == told) return echoes.pop_front();
    echoes.clear();
    settings().rankSelection.take(told);
    if (isReply)
        ApLog_Print("[AP NET] rank selection changed\n");
    else
        ApLog_Print("[AP NET] rank selection retrieved (%zu values)\n", told.size());
}

}  // namespace

// `untoldDifficulty` stays for the next joined room. The revisions stay too, because a count that
// began again at 0 could repeat a number the game has already seen.
void SlotSettings::forget() {
    difficulty.value.reset();
    character.value.reset();
    isCharacterKnown = false;
    editStats.value.reset();
    rankSelection.value.reset();
    rankEchoes.clear();
}

// Takes over a setting that the room has sent. An invalid value is ignored.
void SlotSettings::take(const std::string& key, const json& value, bool isReply) {
    const char* const event = isReply ? "changed" : "retrieved";
    if (key == keyOf(Difficulty)) {
        const auto told = StorageJson_ReadInRange(value, INT32_MIN, INT32_MAX);
        if (!told) return;
        difficulty.value = i32(*told);
        ApLog_Print("[AP NET] difficulty override %s: %d\n", event, *difficulty.value);
    } else if (key == keyOf(Character)) {
        // Set before the check: an invalid value such as racer 16 also counts as arrived, while
        // `character.value` stays as it was.
        isCharacterKnown = true;
        const auto told = StorageJson_ReadInRange(value, 0, Racers - 1);
        if (!told) return;
        character.take(i32(*told));
        ApLog_Print("[AP NET] current racer %s: %d\n", event, *character.value);
    } else if (key == keyOf(EditStats)) {
        const auto told = readValues(value, -LargestStatDelta, LargestStatDelta);
        if (!told) return;
        editStats.take(*told);
        isReply ? ApLog_Print("[AP NET] editable stat package changed\n")
                : ApLog_Print("[AP NET] editable stat package retrieved (%zu values)\n", told->size());
    } else if (key == keyOf(RankSelection)) {
        if (const auto told = readValues(value, LowestRank, HighestRank)) takeRanks(*told, isReply);
    }
}

std::optional<i32> ApSession_GetStoredDifficulty() { return settings().difficulty.value; }
std::optional<i32> ApSession_GetStoredCharacter() { return settings().character.value; }
bool ApSession_IsStoredCharacterKnown() { return settings().isCharacterKnown; }
u32 ApSession_GetStoredCharacterRevision() { return settings().character.revision; }
// Points into the settings, so the pointer must not be used after `forget` has reset the value.
const SlotValues* ApSession_GetEditStats() { return settings().editStats.value ? &*settings().editStats.value : nullptr; }
u32 ApSession_GetEditStatsRevision() { return settings().editStats.revision; }
const SlotValues* ApSession_GetRankSelection() { return settings().rankSelection.value ? &*settings().rankSelection.value : nullptr; }
u32 ApSession_GetRankSelectionRevision() { return settings().rankSelection.revision; }

// The next four functions change a setting for the player. Without a connection only a new difficulty is kept, until a slot is joined; other values are
// dropped.

void difficulty_set(i32 value) {
    settings().difficulty.value = value;
    if (g_session.line.admitted)
        write(Difficulty, value);
    else
        settings().untoldDifficulty = value;
}

void character_set(i32 racer) {
    if (!g_session.line.admitted || racer < 0 || racer >= Racers) return;
    write(Character, racer);
    // Assigned without `take`, so the player's own choice doesn't raise the revision.
    settings().character.value = racer;
}

void editstats_set(const SlotValues& values) {
    if (!g_session.line.admitted) return;
    if (const int bad = firstOutside(values, -LargestStatDelta, LargestStatDelta); bad >= 0)
        return ApLog_Print("[AP NET] refusing to store an out-of-range editable stat delta (index %d = %d, bound %d..%d)\n", bad, values[std::size_t(bad)],
                           -LargestStatDelta, LargestStatDelta);
    write(EditStats, values);
    settings().editStats.value = values;
}

void statselect_set(const SlotValues& values) {
    if (!g_session.line.admitted) return ApLog_Print("[AP NET] rank selection changed while not connected; it is not saved to the server\n");
    if (const int bad = firstOutside(values, LowestRank, HighestRank); bad >= 0)
        return ApLog_Print("[AP NET] refusing to store an out-of-range rank selection (index %d = %d)\n", bad, values[std::size_t(bad)]);
    write(RankSelection, values);
    settings().rankEchoes.push_back(values);
    // Bounds the list if the room sends no replies: the 65th entry pushes out the oldest.
    if (settings().rankEchoes.size() > MostEchoes) settings().rankEchoes.pop_front();
    settings().rankSelection.value = values;
}

// A negative default means none. The untold difficulty comes second and wins: with default 1 and
// untold 3 the value becomes 3, which is written before `subscribe` asks. `exchange` empties it,
// so that only one room gets it.
void difficulty_subscribe(i32 localDefault) {
    if (!g_session.line.admitted) return;
    if (localDefault >= 0) settings().difficulty.value = localDefault;
    if (const auto untold = std::exchange(settings().untoldDifficulty, {})) difficulty_set(*untold);
    subscribe(Difficulty);
}

void character_subscribe(i32 localDefault) {
    // The default only fills a gap, and goes through `take` so that the game notices it. A valid
    // value from the room replaces it later.
    if (g_session.line.admitted && localDefault >= 0 && localDefault < Racers && !settings().character.value) settings().character.take(localDefault);
    subscribe(Character);
}

void editstats_subscribe() { subscribe(EditStats); }
void statselect_subscribe() { subscribe(RankSelection); }
